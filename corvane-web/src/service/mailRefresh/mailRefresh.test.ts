/*
 * Tests the refresh service by itself, then the two loops built on it, with fake timers and a
 * stubbed `fetch`. `createService` answers the refresh requests, while `start` runs a loop and
 * records its long polls, which stay open until a test responds or the loop is stopped. The first
 * refresh goes out inside `start`, before a test can queue replies, so it gets the default reply
 * and queued ones serve the refreshes after it.
 */
import { err, ok } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { IncrementUpdateService } from './IncrementUpdateService.ts';
import { initMailRefresh, initMailRefreshTimerOnly, type MailRefreshOptions } from './index.ts';
import { mmsIncrement } from './mmsIncrement.ts';

const failure = err({ code: 'TIMEOUT', reason: 'timeout' });

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A service whose calendar has one new change at every request. */
function createService() {
  const refresh = vi.fn(async (_parameters: object): Promise<unknown> => ok({ incrementId: 1 }));
  const request = async (key: string, parameters: { param: string }) => {
    // Calendar requests are answered below, so the `refresh` mock counts the other requests alone.
    if (key !== 'MMSLoadIncrement') return refresh(parameters);
    const [{ startIncrementId, storageType }] = JSON.parse(parameters.param);
    // A request from 0 yields "after 0" and the next start 1, a request from 1 yields "after 1",
    // and so on.
    const incrementData = {
      maxIncrementId: startIncrementId + 1,
      updatedItems: [`after ${startIncrementId}`],
    };
    return ok({ dataList: [{ storageType, incrementData }] });
  };
  return { refresh, requestClient: { request } as RequestClient };
}

it('shares a refresh and a cool-down between triggers, and skips the calendar history', async () => {
  vi.useFakeTimers();
  const { refresh, requestClient } = createService();
  const onReceiveEvent = vi.fn();
  const mmsIncrementGenerator = mmsIncrement(requestClient, 'me');
  const service = new IncrementUpdateService({
    requestClient,
    mmsIncrementGenerator,
    onReceiveEvent,
  });
  await Promise.all([service.triggerRefresh(), service.triggerRefresh()]);
  // Two triggers at once give a single event. "after 0" is the calendar's history and must not be
  // reported.
  expect(onReceiveEvent.mock.calls).toMatchObject([[{ payload: { updateEventIds: ['after 1'] } }]]);

  refresh.mockResolvedValue(failure);
  const { retryAfterMs = 0 } = await service.triggerRefresh();
  vi.advanceTimersByTime(1000);
  // During the cool-down a trigger sends nothing and returns the time that is left, here 1000 ms
  // less.
  expect(await service.triggerRefresh()).toEqual({ retryAfterMs: retryAfterMs - 1000 });
  expect(refresh.mock.calls).toMatchObject([[{ reset: '1' }], [{ reset: '0', incrementId: 1 }]]);
  // With the 1000 ms from before, the clock is now past the cool-down. The next trigger sends a
  // request again, and its failure must lead to a longer wait than the first.
  vi.advanceTimersByTime(retryAfterMs);
  expect((await service.triggerRefresh()).retryAfterMs).toBeGreaterThan(retryAfterMs);
});

describe('the loop', () => {
  // The default version gets the JSONP poll of older servers; "13.2.0" gets the one with the
  // access token.
  function start(init: (options: MailRefreshOptions) => () => void, serviceVersion = '5.0.0') {
    vi.useFakeTimers();
    // A bare `EventTarget` is enough for the loop to listen for `online` and for a test to
    // dispatch it.
    vi.stubGlobal('window', new EventTarget());
    const polls: { url: string; headers: unknown; respond(body: string, status?: number): void }[] =
      [];
    vi.stubGlobal(
      'fetch',
      (url: string, { headers, signal }: RequestInit) =>
        new Promise((resolve, reject) => {
          // Rejects on abort as a real `fetch` does; otherwise a stopped loop would wait for its
          // poll forever.
          signal?.addEventListener('abort', reject);
          polls.push({
            url,
            headers,
            respond: (body, status) => resolve(new Response(body, { status })),
          });
        }),
    );
    const { refresh, requestClient } = createService();
    const spies = { emit: vi.fn(), onSyncFailedChange: vi.fn(), logSubscribeApi: vi.fn() };
    const stop = init({
      ...spies,
      requestClient,
      apiOrigin: 'https://api.example',
      refreshScope: 'calendar-and-auxiliary',
      globalEventBus: { emit: spies.emit, on: () => vi.fn() },
      globalConfigSDK: { getFeaturesRM: () => ({ value: { features: {} } }) },
      accessTokenManager: {
        getAccessToken: async () => ok('old'),
        refreshAccessToken: async (refused) => ok(`new instead of ${refused}`),
      },
      globalData: {
        userProfile: { email: 'me' },
        environment: { serviceVersion, pollUrlPath: '/wait', browserSessionKey: 'secret' },
      },
    });
    onTestFinished(stop);
    // `waitUntil` moves the fake clock while it checks, so the short delay before a poll and the
    // back-off after a failed one can pass.
    const poll = (index: number) => vi.waitUntil(() => polls[index]);
    return { ...spies, refresh, stop, poll };
  }

  it('parses a JSONP reply without running it, and logs no session key', async () => {
    const { poll, emit, logSubscribeApi } = start(initMailRefresh);
    (await poll(0)).respond('onPush({"events":["MigrationTaskListChanged"]});');
    // This text doesn't begin with a plain call, so no callback is stripped and parsing it as JSON
    // fails. That is the `success: false` in the log.
    (await poll(1)).respond('globalThis.wasRun = true; onPush({"events":[]});');
    expect((await poll(2)).url).not.toContain('Quarantine');
    expect(emit).toHaveBeenCalledWith('MigrationTaskListUpdate', {});
    expect(globalThis).not.toHaveProperty('wasRun');
    expect(logSubscribeApi.mock.calls).toMatchObject([[{ success: true }], [{ success: false }]]);
    // The session key is part of the poll's URL, so this fails if the query gets into the log.
    expect(JSON.stringify(logSubscribeApi.mock.calls)).not.toContain('secret');
  });

  it('polls newer servers with the access token, and refreshes a rejected one', async () => {
    const { poll } = start(initMailRefresh, '13.2.0');
    (await poll(0)).respond('{}', 401);
    // The second request is the retry of the same round. Its token shows that the refused one,
    // "old", was handed to `refreshAccessToken`.
    expect((await poll(1)).headers).toEqual({ authorization: 'Bearer new instead of old' });
  });

  it('refreshes when the network returns', async () => {
    const { poll, refresh } = start(initMailRefresh);
    await poll(0);
    expect(refresh).toHaveBeenCalledTimes(1);
    window.dispatchEvent(new Event('online'));
    // Nothing is awaited after the dispatch, so the request has to go out within the event itself.
    expect(refresh).toHaveBeenCalledTimes(2);
  });

  it('leaves mail changes to the main process, except changed signatures', async () => {
    const { refresh, emit } = start(initMailRefresh);
    refresh.mockResolvedValueOnce(ok({ mailIncrements: { updatedStableIds: ['1'] } }));
    refresh.mockResolvedValueOnce(
      ok({ mailIncrements: { updatedStableIds: ['2'], refreshSignatures: true } }),
    );
    // Long enough for two timer refreshes after the one in `start`. The first reply has mail
    // changes alone and is dropped; of the second, the flag gets through.
    await vi.advanceTimersByTimeAsync(181_000);
    expect(emit.mock.calls.filter(([name]) => name === 'MailIncrementUpdate')).toEqual([
      ['MailIncrementUpdate', { refreshSignatures: true }],
    ]);
  });

  it.each([initMailRefresh, initMailRefreshTimerOnly])(
    '%o reports failures, and nothing once stopped',
    async (init) => {
      const { refresh, emit, onSyncFailedChange, stop } = start(init);
      const late = Promise.withResolvers();
      refresh.mockResolvedValueOnce(failure).mockReturnValueOnce(late.promise);
      // Time for the failing timer refresh and its retry, which then hangs on `late` while the
      // loop is stopped.
      await vi.advanceTimersByTimeAsync(66_000);
      stop();
      emit.mockClear();
      late.resolve(ok({}));
      await vi.advanceTimersByTimeAsync(600_000);
      // `false` comes from the first refresh and `true` from the failed one. The late success must
      // not add another `false`, nor lead to a fourth request.
      expect(onSyncFailedChange.mock.calls).toEqual([[false], [true]]);
      expect(emit).not.toHaveBeenCalled();
      expect(refresh).toHaveBeenCalledTimes(3);
    },
  );
});
