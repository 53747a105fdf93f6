/*
 * Tests the rules for launch addresses, status responses and page visibility directly, and then
 * plays the whole connection once in the browser. The full run covers a start whose request fails,
 * a refusal, an approval and finally the disconnection. It compares the request ids that were sent
 * to tell a repeated start from a new one.
 */
import { err, ok } from 'corvane-err-utils';
import type { IntegratedApp } from 'corvane-request-routes';
import { expect, it } from 'vitest';
import {
  button,
  dialog,
  failNext,
  poll,
  renderSettings,
  shown,
  text,
} from '../testing/renderSettings.tsx';
import { getAllowedLaunchUrl, resolveAuthorizationStatusOutcome } from './authorizationRules.ts';
import { resolveIntegratedAppsPage, TeamsAppCode } from './useIntegratedAppsPage.ts';

it.each([
  ['https://login.example/start', true],
  ['http://mail.example/relay', true],
  ['http://other.example/relay', false],
  ['file:///etc/passwd', false],
  ['/relay', false],
])('opens %s: %s', (url, isAllowed) => {
  expect(getAllowedLaunchUrl(url, 'http://mail.example')).toBe(isAllowed ? url : undefined);
});

// The first row shows a count of 2 falling back to 0 after a successful answer. In the fourth,
// count 1 picks the second delay of 2000 ms from the HTTP status, although the code itself is not
// retryable. Count 4 lies past the last delay.
it.each([
  [ok({ flow: { stage: 'PROCESSING' } }), 2, { kind: 'poll', nextAutomaticRetryCount: 0 }],
  [ok({}), 0, { kind: 'unavailable' }],
  [err({ code: 'rpc:integratedApp.flowExpired', reason: '' }), 0, { kind: 'failed' }],
  [
    err({ code: 'rpc:busy', reason: '', httpStatus: 503 }),
    1,
    { kind: 'poll', delayMs: 2000, nextAutomaticRetryCount: 2 },
  ],
  [err({ code: 'http:503', reason: '' }), 4, { kind: 'unavailable' }],
  [err({ code: 'http:403', reason: '' }), 0, { kind: 'unavailable' }],
])('judges status response %#', (response, automaticRetryCount, outcome) => {
  // The comparison is partial, so the first row can leave out its delay.
  expect(resolveAuthorizationStatusOutcome({ response, automaticRetryCount })).toMatchObject(
    outcome,
  );
});

// With the app disabled, a connected user still gets the page and can disconnect; without a
// connection there is no page at all.
it('shows an app that was switched off only while it is connected', () => {
  const resolve = (connectionStatus: IntegratedApp['connectionStatus']) =>
    resolveIntegratedAppsPage(
      ok({
        apps: [{ app: { appCode: TeamsAppCode }, availability: 'DISABLED', connectionStatus }],
      }),
    );
  expect(resolve('CONNECTED')?.status).toBe('ready');
  expect(resolve('NOT_CONNECTED')).toBeUndefined();
});

it('repeats a failed start under its id, starts anew after a refusal, connects and disconnects', async () => {
  const { backend } = await renderSettings('integrated-apps');
  // Acts as the user in the external browser: it opens the page from the dialog, takes the address
  // out of the recorded call and posts the decision there. The count is read before the click, so
  // the wait ends with this click's call and not with one from an earlier round.
  async function decide(decision: string) {
    const opened = () => backend.callsOf('shell.openInBrowser');
    const count = opened().length;
    await button('Open in browser').click();
    await poll(opened).toHaveLength(count + 1);
    const url = /http[^"]+/.exec(JSON.stringify(opened().at(-1)))?.[0] ?? '';
    await fetch(url, { method: 'POST', mode: 'no-cors', body: new URLSearchParams({ decision }) });
  }
  await failNext(backend, 'StartIntegratedAppAuthorization');
  await button('Connect').click();
  await button('Retry').click();
  await decide('deny');
  await button('Retry').click();
  await decide('allow');
  await shown(text('Microsoft Teams is now connected.'));
  const ids: string[] =
    JSON.stringify(backend.callsOf('requestClient.request')).match(/"requestId":"[^"]+"/g) ?? [];
  // Each id is replaced by the position of its first occurrence. The result 0, 0, 2 means that the
  // second start reused the first id after the lost request, while the third, after the refusal,
  // had a new one.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2]);

  await button('OK').click();
  await button('Disconnect').click();
  await button('Disconnect', dialog()).click();
  await shown(text('Not connected'));
});
