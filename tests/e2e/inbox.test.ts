import { expect, it } from 'vitest';
import { setUpTestDesktop, signIn } from './support/desktop.ts';
import { inboxRows, offlineTag } from './support/mainWindow.ts';

const clara = 'clara.whitfield@northmere.example';
const desktop = setUpTestDesktop();

/** The page's end of the bridge, as its scripts see it. */
declare const NorVo: {
  invoke(namespace: string, method: string, args: unknown[]): Promise<{ isErr: boolean }>;
};

it('shows the inbox, and renews an expired token once for twenty requests', async () => {
  const homePage = await signIn(desktop.start());
  const rows = inboxRows(homePage);
  await rows.first().waitFor();
  expect(await rows.count()).toBeGreaterThan(10);

  const { control } = desktop.service;
  control.expireTokens({ email: clara });
  control.reset({});
  const failed = await homePage.evaluate(async (accountId) => {
    // A search, because folders are listed from the cache.
    const param = { query: '{"keyword":"crane"}', offset: 0, length: 5 };
    const requests = Array.from({ length: 20 }, () =>
      NorVo.invoke('requestClient', 'request', [{ accountId, apiKey: 'MailQueryMailList', param }]),
    );
    return (await Promise.all(requests)).filter(({ isErr }) => isErr).length;
  }, clara);
  expect(failed).toBe(0);
  const counts = control.countRequests({});
  expect(counts['/oauth2/v2.0/token.json']).toBe(1);
  expect(counts.MailQueryMailList).toBe(40);
});

it('shows mail again when the service is back after a start without it', async () => {
  const first = desktop.start();
  await inboxRows(await signIn(first))
    .first()
    .waitFor();
  await first.quit();

  const bringBack = await desktop.stopService();
  const homePage = await desktop.start().page('index');
  await offlineTag(homePage).waitFor();
  await bringBack();
  await offlineTag(homePage).waitFor({ state: 'detached' });
  await inboxRows(homePage).first().waitFor();
});
