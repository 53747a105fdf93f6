import { expect, it } from 'vitest';
import { setUpTestDesktop, signIn } from './support/desktop.ts';

const clara = 'clara.whitfield@northmere.example';
const desktop = setUpTestDesktop();

/** The page's end of the bridge, as its scripts see it. */
declare const NorVo: {
  invoke(namespace: string, method: string, args: unknown[]): Promise<{ isErr: boolean }>;
};

it('shows the inbox, and renews an expired token once for twenty requests', async () => {
  const homePage = await signIn(desktop.start());
  const rows = homePage.getByRole('region', { name: 'Inbox' }).getByRole('listitem');
  await rows.first().waitFor();
  expect(await rows.count()).toBeGreaterThan(10);

  const { control } = desktop.service;
  control.expireTokens({ email: clara });
  control.reset({});
  const failed = await homePage.evaluate(async (accountId) => {
    const param = { query: '{"folderId":"2"}', offset: 0, length: 5 };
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
  const rowsOf = (page: Awaited<ReturnType<typeof signIn>>) =>
    page.getByRole('region', { name: 'Inbox' }).getByRole('listitem');
  await rowsOf(await signIn(first))
    .first()
    .waitFor();
  await first.quit();

  const bringBack = await desktop.stopService();
  const homePage = await desktop.start().page('index');
  await homePage.getByRole('status').filter({ hasText: 'Offline' }).waitFor();
  await bringBack();
  await rowsOf(homePage).first().waitFor({ timeout: 30_000 });
});
