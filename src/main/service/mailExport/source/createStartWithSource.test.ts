/*
 * Checks that a request of a running export outlasts a refused login. The first account refuses
 * both the request and the token refresh, so the request must stay pending while that account
 * runs. Once the account ends with LoginExpiredError and a replacement is registered, the same
 * request has to resolve with the replacement's answer, without the task being aborted.
 */
import { setImmediate } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { expect, it, vi } from 'vitest';
import { type AccountInstance, LoginExpiredError } from '../../accountInstance/index.ts';
import { createStartWithSource, type MailExportSourceContext } from './createStartWithSource.ts';

const refused = err({ code: GlobalErrCode.REQUEST_NOT_AUTH, reason: 'Please sign in again.' });
const expired = err({ code: GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED, reason: 'It is gone.' });

function createAccount(response: EitherResult<unknown>) {
  const lifecycle = new AbortController();
  const instance = {
    lifecycleSignal: lifecycle.signal,
    accessTokenManager: { refreshAccessToken: async () => expired },
    requestClient: { request: async () => response },
  } as unknown as AccountInstance;
  return { entry: Promise.resolve(ok(instance)), lifecycle };
}

it('waits while an account with a refused login runs on, until its user has signed in again', async () => {
  const earlier = createAccount(refused);
  let running = earlier;
  const startWithSource = createStartWithSource(
    { getInstance: () => running.entry },
    async () => false,
  );
  const started = Promise.withResolvers<MailExportSourceContext>();
  const task = { email: 'ann@x.example', signal: new AbortController().signal, abort: vi.fn() };
  await startWithSource({
    ...task,
    start(context) {
      started.resolve(context);
      return { taskId: '1', completion: new Promise(() => undefined) };
    },
  });
  const { requestClient } = await started.promise;
  const onResponse = vi.fn();
  const response = requestClient.request('MailGetMailIdByStableMimeId', { stableMimeId: '1' });
  void response.then(onResponse);
  // Lets the promise callbacks that are already queued run first. A refusal handed straight back
  // would have reached onResponse by then, so the next check would catch it.
  await setImmediate();
  expect(onResponse).not.toHaveBeenCalled();

  // The replacement has to be in place before the abort, because the abort handler looks up the
  // account at once. Otherwise the first lookup would find the ended account and go into the
  // back-off.
  running = createAccount(ok('mail'));
  earlier.lifecycle.abort(new LoginExpiredError());
  expect(await response).toEqual(ok('mail'));
  expect(task.abort).not.toHaveBeenCalled();
});
