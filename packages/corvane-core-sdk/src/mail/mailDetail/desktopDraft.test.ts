import { MailItemType } from 'corvane-interface';
import { colleagueEmail, connectTestSdk, startTestRuntime, unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import { startInbox } from '../mailList/testing/startInbox.ts';

async function startWriting() {
  const { service } = await startInbox(1);
  const runtime = await startTestRuntime(service);
  const { requestClient } = await runtime.signIn(colleagueEmail);
  const { sdk, dispose } = await connectTestSdk(service, colleagueEmail, {
    host: { requestClient },
  });
  onTestFinished(async () => {
    dispose();
    await runtime.stop();
  });
  async function saveDraft(mailId: string | undefined, body: string) {
    const draft = { mailId, from: { email: colleagueEmail, name: '' }, html: false, body };
    const mailJsonData = JSON.stringify(draft);
    return unwrap(await requestClient.request('MailSaveMail', { mailJsonData })).data?.mailId;
  }
  return { service, sdk, saveDraft };
}

it('loads the latest version of a draft that the desktop’s cache already holds', async () => {
  const { sdk, saveDraft } = await startWriting();
  let mailId: string | undefined;
  for (const body of ['First', 'Second', 'Third']) {
    mailId = await saveDraft(mailId, body);
    const loaded = unwrap(await sdk.mailSDK.getMailDetailAsync({ mailId: mailId ?? '' }));
    expect(loaded.body).toBe(body);
    unwrap(await sdk.mailSDK.getMailListRMV2({ folderId: '5' }, 50, 'to').loadNextPage());
  }
});

it('deletes a draft that a list still has under an old id, also during a save', async () => {
  const { service, sdk, saveDraft } = await startWriting();
  const first = (await saveDraft(undefined, 'First')) ?? '';
  const second = await saveDraft(first, 'Second');
  service.control.delay({ request: 'MailSaveMail', milliseconds: 100 });
  const saving = saveDraft(second, 'Third');
  unwrap(await sdk.mailSDK.deleteMail({ type: MailItemType.mail, ids: [first] }));
  await saving;
  const drafts = sdk.mailSDK.getMailListRMV2({ folderId: '5' }, 50, 'to');
  unwrap(await drafts.loadNextPage());
  expect(drafts.value.pages.flat()).toEqual([]);
});
