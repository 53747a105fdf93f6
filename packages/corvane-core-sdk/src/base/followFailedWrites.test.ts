/*
 * Makes requests of stub clients fail and watches what subscribers and models do afterwards. A
 * failed write sets a timer, whose callback calls whatever `onFailedWrite` has collected; a query
 * model joins in by passing `startReactive`. The subscribers, the pending flag and the time of the
 * last refresh belong to the module and outlive a test, so the tests take down what they
 * subscribed.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { onFailedWrite, refreshData, reportFailedWrites } from './followFailedWrites.ts';
import { PagedListReactiveModel } from './PagedListReactiveModel.ts';
import { QueryReactiveModel } from './QueryReactiveModel.ts';

// The fake clock replaces `Date` as well as the timers, and the pause between two refreshes is
// worked out from `Date.now()`.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('refreshes after a failed write, but not after a load that failed itself', async () => {
  const failure = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Offline' });
  const client = reportFailedWrites({ request: async () => failure });
  const refresh = vi.fn();
  onTestFinished(onFailedWrite(refresh));

  // The same key is a load with '0' and a write with '1', so the parameters have to be considered,
  // too.
  await client.request('SettingGeneralGetInternetCalendar', { isCreateNew: '0' });
  vi.runAllTimers();
  expect(refresh).not.toHaveBeenCalled();
  await client.request('SettingGeneralGetInternetCalendar', { isCreateNew: '1' });
  vi.runAllTimers();
  expect(refresh).toHaveBeenCalledOnce();
});

it('tries a refresh that was lost, too, again with growing pauses', async () => {
  const lost = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Lost' });
  // A call is recorded before its implementation runs, so the third one sees a length of 3. The
  // first takes the value queued below: 'Old', then lost, then 'New'.
  const fetch = vi.fn(async () => (fetch.mock.calls.length === 3 ? ok({ text: 'New' }) : lost));
  fetch.mockResolvedValueOnce(ok({ text: 'Old' }));
  const model = new QueryReactiveModel({
    empty: { text: '' },
    fetch,
    startReactive: () => vi.fn(),
  });
  onTestFinished(() => model.deactivate());
  const client = reportFailedWrites({ request: async () => lost });
  const write = () => client.request('SettingGeneralSetAutoReply', { requestJson: '' });
  await write();
  await vi.runAllTimersAsync();
  expect([model.value.text, fetch.mock.calls.length]).toEqual(['New', 3]);
  await write();
  // From here on each fetch is lost. The bounds on the calls in this hour show that the model goes
  // on trying, but ever less often.
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  expect(model.value.error).toBeUndefined();
  expect(fetch.mock.calls.length).toBeGreaterThan(10);
  expect(fetch.mock.calls.length).toBeLessThan(25);
});

it('keeps a form in view that could not be saved, unless its data is gone', async () => {
  const refuse = (code: string) => err({ code, reason: 'Refused' });
  const notAuthorized = refuse(GlobalErrCode.REQUEST_NOT_AUTH);
  const gone = refuse('rpc:contact.notFound');
  const fetch = vi.fn(async (): Promise<EitherResult<{ text: string }>> => ok({ text: 'Away' }));
  const startReactive = () => () => undefined;
  const model = new QueryReactiveModel({ empty: { text: '' }, fetch, startReactive });
  onTestFinished(() => model.deactivate());
  const client = reportFailedWrites({ request: async () => notAuthorized });
  // Pairs the response to the refresh with the error code that the model may show.
  for (const [response, shownCode] of [
    [notAuthorized, undefined],
    [gone, gone.value.code],
  ] as const) {
    fetch.mockResolvedValue(response);
    await client.request('SettingGeneralSetAutoReply', { requestJson: '' });
    await vi.advanceTimersByTimeAsync(10_000);
    expect(model.value.text).toBe('Away');
    expect(model.value.error?.code).toBe(shownCode);
  }
});

it('refreshes a list without showing that it loads', async () => {
  const pages = [['Quay 4'], ['Quay 4', 'Quay 5']];
  const list = new PagedListReactiveModel({
    fetchPage: async () => ok({ entries: pages.shift() ?? [], hasMore: false }),
  });
  onTestFinished(() => list.deactivate());
  await vi.runAllTimersAsync();
  const shown: unknown[] = [];
  // An update with `isLoading` set between the two states would add an entry and fail the
  // comparison.
  list.onUpdate(({ entries, isLoading }) => shown.push([entries.length, isLoading]));
  refreshData();
  await vi.runAllTimersAsync();
  expect(shown).toEqual([
    [1, false],
    [2, false],
  ]);
});
