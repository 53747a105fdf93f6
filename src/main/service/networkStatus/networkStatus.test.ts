/*
 * Tests the connectivity check, the status manager and the offline guard, mostly against a real
 * HTTP server on the local machine. A test queues status codes in responses, and the server uses
 * them up one by one while it records the requested paths. Short retry intervals let an outage and
 * the recovery pass quickly, while long ones keep retries out of a test. The last test needs no
 * server: it sets a status by hand and moves fake timers.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { requestCancelledCode } from 'corvane-httpclient';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { checkNetworkConnectivity } from './checkNetworkConnectivity.ts';
import { createConnectionStatusObserverable } from './connectionStatus.ts';
import { createConnectionStatusManager, createFailWhenOffline } from './index.ts';

let responses: number[];
const requests: (string | undefined)[] = [];
const server = createServer((request, response) => {
  requests.push(request.url);
  // Once the queue is empty the service counts as healthy, so a test queues only its failures. The
  // location header gives a queued 302 somewhere to point.
  response.writeHead(responses.shift() ?? 200, { location: '/portal' }).end();
});

let apiHost: string;
beforeEach(async () => {
  requests.length = 0;
  // Port 0 lets the system pick a free port, so apiHost is known only after listening has begun.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  apiHost = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterEach(() => {
  // Connections kept alive would otherwise hold the server open after close().
  server.closeAllConnections();
  server.close();
});

it('queries again before it calls a service out of reach', async () => {
  const check = { url: `${apiHost}/status.vantrel`, delay: 1 };
  // A redirect counts as a failure just like the 503, so only the third try, answered with 200,
  // succeeds.
  responses = [503, 302];
  expect((await checkNetworkConnectivity(check)).isOk()).toBe(true);
  expect(requests).toHaveLength(3);
  // The default of 3 retries makes 4 tries, which use up all four codes: 3 + 4 = 7 requests in
  // total.
  responses = [500, 500, 500, 500];
  expect((await checkNetworkConnectivity(check)).value).toMatchObject({
    code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
    reason: `apiPath: ${check.url}, error: http response status: 500`,
  });
  expect(requests).toHaveLength(7);
});

it('follows the requests of accounts, and finds the service again by itself', async () => {
  let isOnline = true;
  let tellNetworkChange: (() => void) | undefined;
  const manager = createConnectionStatusManager(
    {
      isOnline: () => isOnline,
      onChange(listener) {
        tellNetworkChange = () => listener(isOnline);
        return () => undefined;
      },
    },
    { retryInterval: 5, timeout: 1000 },
  );
  const seen: string[] = [];
  manager.onNetworkStatusChange((status) => seen.push(status));
  const connection = manager.createAccountConnection({ accountId: 'ann@x.example', apiHost });
  expect(manager.getNetworkStatus()).toBe('unknown');

  // An authorization error proves that the service responded, so it already means normal. The
  // success after it changes nothing and is not reported again.
  connection.onRequestError({ code: GlobalErrCode.REQUEST_NOT_AUTH, reason: '' });
  connection.onRequestSuccess();
  expect(seen).toEqual(['normal']);

  // The check begun on creation is still under way, so the timeout starts no second one. Its two
  // tries get the 500s, and the retry a few milliseconds later gets 200, which makes three
  // requests.
  responses = [500, 500];
  connection.onRequestError({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: '' });
  await vi.waitFor(() => expect(seen).toEqual(['normal', 'abnormal', 'normal']));
  expect(requests).toEqual(Array(3).fill('/status.vantrel'));

  responses = [500, 500];
  // A push error that does not point to an unreachable service is ignored; only the timeout starts
  // a check.
  connection.onPushError({ code: GlobalErrCode.REQUEST_NOT_AUTH });
  connection.onPushError({ code: GlobalErrCode.REQUEST_TIMEOUT });
  await vi.waitFor(() => expect(seen.slice(3)).toEqual(['abnormal', 'normal']));

  responses = [503, 503];
  // A 503 is a response too, but it leads to a check instead of counting as proof that the service
  // works.
  connection.onRequestError({ code: 'http:503', httpStatus: 503, reason: '' });
  await vi.waitFor(() => expect(seen.slice(5)).toEqual(['abnormal', 'normal']));

  server.closeAllConnections();
  server.close();
  isOnline = false;
  tellNetworkChange?.();
  await vi.waitFor(() => expect(manager.getNetworkStatus()).toBe('abnormal'));
  // A cancelled request says nothing about the service. Were it treated like other errors, it
  // could turn the status to normal.
  connection.onRequestError({ code: requestCancelledCode, reason: '' });
  expect(manager.getNetworkStatus()).toBe('abnormal');
  connection.dispose();
  // With no connection left, the network alone decides: offline gives abnormal, online gives
  // unknown.
  expect(manager.getNetworkStatus()).toBe('abnormal');
  isOnline = true;
  tellNetworkChange?.();
  expect(manager.getNetworkStatus()).toBe('unknown');
});

it('lists the accounts that are out of reach while another one works', async () => {
  const network = { isOnline: () => true, onChange: () => () => undefined };
  const manager = createConnectionStatusManager(network, { retryInterval: 60_000, timeout: 1000 });
  const working = manager.createAccountConnection({ accountId: 'ann', apiHost });
  const lost = manager.createAccountConnection({ accountId: 'bo', apiHost: 'http://127.0.0.1:2' });
  await vi.waitFor(() => expect(manager.unreachableAccountIds.getValue()).toEqual(['bo']));
  expect(manager.getNetworkStatus()).toBe('normal');
  const [ann, bo] = [manager.ofAccount('ann'), manager.ofAccount('bo')];
  expect([ann.getNetworkStatus(), bo.getNetworkStatus()]).toEqual(['normal', 'abnormal']);
  const onChange = vi.fn();
  bo.onNetworkStatusChange(onChange);

  // Both the list and the overall status feed this listener, yet it is called once, since it
  // compares with the last value it reported.
  lost.onRequestSuccess();
  expect(onChange.mock.calls).toEqual([['normal']]);
  expect(manager.unreachableAccountIds.getValue()).toEqual([]);
  for (const connection of [working, lost]) connection.dispose();
});

it('looks for the service at other times than other clients after the same outage', async () => {
  using timers = vi.spyOn(globalThis, 'setTimeout');
  const network = { isOnline: () => true, onChange: () => () => undefined };
  const clients = ['ann', 'bo', 'cy', 'di'].map((accountId) => {
    const manager = createConnectionStatusManager(network, {
      retryInterval: 60_000,
      timeout: 1000,
    });
    return manager.createAccountConnection({ accountId, apiHost: 'http://127.0.0.1:2' });
  });
  // Picks the retry pauses out of all timers. A pause is 60000 * (1 - random / 2), so above 30000
  // and at most 60000; the shorter timers of the checks themselves drop out.
  const pauses = () => timers.mock.calls.flatMap(([, ms = 0]) => (ms >= 30_000 ? [ms] : []));
  await vi.waitFor(() => expect(pauses()).toHaveLength(clients.length));
  expect(new Set(pauses()).size).toBe(clients.length);
  expect(Math.max(...pauses())).toBeLessThanOrEqual(60_000);
  for (const client of clients) client.dispose();
});

it('fails a hanging request once the service stays out of reach, but not a change of network', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const status = createConnectionStatusObserverable();
  const failWhenOffline = createFailWhenOffline(
    { getNetworkStatus: status.get, onNetworkStatusChange: status.onChange },
    5000,
  );
  const settled = vi.fn();
  const response = Promise.withResolvers<EitherResult<string>>();
  void failWhenOffline(response.promise).then(settled);
  status.set('abnormal');
  // 4000 ms is within the grace of 5000, and the return to normal clears the timer, so the request
  // may hang on for another minute.
  await vi.advanceTimersByTimeAsync(4000);
  status.set('normal');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(settled).not.toHaveBeenCalled();

  status.set('abnormal');
  // Settles at once despite the abnormal status, and so comes before the hanging request, which
  // fails after the full 5000 ms.
  void failWhenOffline(Promise.resolve(ok('cached'))).then(settled);
  await vi.advanceTimersByTimeAsync(5000);
  expect(settled.mock.calls).toMatchObject([
    [ok('cached')],
    [{ value: { code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR } }],
  ]);
});
