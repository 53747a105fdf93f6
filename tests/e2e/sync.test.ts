import { connectTestClient, sampleEmail as email, unwrap } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();
const eventually = { timeout: 20_000 };
const from = { name: 'Ada Lindqvist', email: 'ada@harbour.example' };

/** The page's end of the bridge, as its scripts see it. */
declare const NorVo: {
  invoke(namespace: string, method: string, args: unknown[]): Promise<unknown>;
  on(namespace: string, eventName: string, listener: (...args: unknown[]) => void): void;
};

function request(page: Page, apiKey: string, param: object) {
  return page.evaluate((call) => NorVo.invoke('requestClient', 'request', [call]), {
    accountId: email,
    apiKey,
    param,
  });
}

it('shows changes made at the service, also after the push connection was cut', async () => {
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  const events = await page.evaluateHandle(() => {
    const received: string[] = [];
    NorVo.on(
      'mainToRendererEventDispatcher',
      'MainToRendererPushEventDispatcherEventName',
      (_push, event) => received.push(JSON.stringify(event)),
    );
    return received;
  });
  const { control } = desktop.service;

  control.receiveMail({ email, from, subject: 'Berth 7 is free' });
  await inboxRows(page).filter({ hasText: 'Berth 7 is free' }).waitFor();

  const otherDevice = connectTestClient(desktop.service, email);
  unwrap(
    await otherDevice.client.request('NavigateRenameFolder', { folderId: '101', name: 'Tenders' }),
  );
  otherDevice.dispose();
  await expect
    .poll(async () => (await events.jsonValue()).join(), eventually)
    .toContain('"name":"Tenders"');

  control.dropPush({ email });
  control.forceFullSync({ email });
  control.receiveMail({ email, from, subject: 'Sent while the line was down' });
  await inboxRows(page).filter({ hasText: 'Sent while the line was down' }).waitFor();
});

it('lists, opens and searches cached mail after being killed and started without the service', async () => {
  const { application: first, page: online } = await desktop.startSignedIn();
  await inboxRows(online).first().waitFor();
  const body = '<p>The bathymetrist arrives on Friday. 请查收财务报告。</p>';
  const mailId = desktop.service.control.receiveMail({ email, from, subject: 'Silt survey', body });
  await inboxRows(online).filter({ hasText: 'Silt survey' }).waitFor();
  await request(online, 'MailLoadMail', { mailId });
  await first.kill();
  await desktop.stopService();

  const page = await desktop.start().page('index');
  await inboxRows(page).filter({ hasText: 'Silt survey' }).waitFor();
  expect(await request(page, 'MailLoadMail', { mailId })).toMatchObject({
    value: { data: { body } },
  });
  for (const keyword of ['bathymetrist', '财务']) {
    const query = { query: JSON.stringify({ keyword }), offset: 0, length: 20 };
    await expect
      .poll(() => request(page, 'MailQueryMailList', query), eventually)
      .toMatchObject({
        value: { dataList: [{ mailId }], mailSearchResultMeta: { source: 'local' } },
      });
  }
});
