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
  const renewal = { request: '/oauth2/v2.0/token.json' } as const;
  control.reset({});
  // Otherwise a background request could bring the new token before all twenty are refused.
  control.hold(renewal);
  control.expireTokens({ email: clara });
  const failed = homePage.evaluate(async (accountId) => {
    // Only a settings page sends this request by itself.
    const call = { accountId, apiKey: 'SettingsGetSecurityQuestions', param: {} };
    const requests = Array.from({ length: 20 }, () =>
      NorVo.invoke('requestClient', 'request', [call]),
    );
    return (await Promise.all(requests)).filter(({ isErr }) => isErr).length;
  }, clara);
  const countOf = (name: string) => control.countRequests({})[name];
  await expect.poll(() => countOf('SettingsGetSecurityQuestions')).toBe(20);
  control.release(renewal);
  expect(await failed).toBe(0);
  expect(countOf(renewal.request)).toBe(1);
  expect(countOf('SettingsGetSecurityQuestions')).toBe(40);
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
