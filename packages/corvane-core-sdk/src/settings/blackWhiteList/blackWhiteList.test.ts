/*
 * Checks that the list models follow accepted changes without a reload, and that a cached model is
 * dropped only after a minute without reads. The first test compares the models with a test
 * service while some requests fail; the second needs only fake timers and a stub model.
 */
import { startTestSdk, unwrap } from 'corvane-testing/node';
import { getReactiveValueUntil } from 'corvane-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createBlackWhiteListAPI } from './createBlackWhiteListSDK.ts';

it('keeps each list in step with what the service has accepted', async () => {
  await using test = await startTestSdk();
  const settings = test.sdk.settingsSDK;
  const [black, white] = [settings.getBlacklistRM(), settings.getWhitelistRM()];
  for (const list of [black, white]) await getReactiveValueUntil(list, (value) => !value.isLoading);

  const lost = { request: 'SettingsAntiSpamAddBlackWhiteList', failure: 'badGateway' } as const;
  // The next add request meets this failure, yet the add must still succeed and leave a single
  // entry.
  test.service.control.failNext(lost);
  unwrap(await settings.addWhiteList('ada@example.com'));
  // A refused address must not appear in either list.
  expect((await settings.addWhiteList('not an address')).isErr()).toBe(true);
  unwrap(await settings.deleteBlackList(['cheap-toner.example']));
  const expected = [['desk@parcel-notice.example'], ['ada@example.com', 'portline.example']];
  expect([black.value.datalist, white.value.datalist]).toEqual(expected);
  // The same expectation holds before and after the reload: first for the edits made by events,
  // then for what the service stored.
  await Promise.all([black.reload(), white.reload()]);
  expect([black.value.datalist, white.value.datalist]).toEqual(expected);

  unwrap(await settings.clearWhiteList());
  expect([black.value.datalist, white.value.datalist]).toEqual([expected[0], []]);

  const clearing = {
    request: 'SettingsAntiSpamClearBlackWhiteList',
    failure: 'badGateway',
  } as const;
  test.service.control.failNext(clearing);
  // The clear starts first but meets a failure. It must not take effect after the add, or it would
  // remove the new address.
  const changes = [settings.clearBlackList(), settings.addBlackList('eve@example.com')];
  for (const change of await Promise.all(changes)) unwrap(change);
  await black.reload();
  expect(black.value.datalist).toEqual(['eve@example.com']);
});

it('drops a list model a minute after it was last read', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { getListRM } = createBlackWhiteListAPI(() => ({ dropFromCache: vi.fn() }));
  const first = getListRM();
  // Each read restarts the minute. 118 seconds pass in all, but no gap is longer than 60, so the
  // model stays.
  for (const _ of [1, 2]) {
    vi.advanceTimersByTime(59_000);
    expect(getListRM()).toBe(first);
  }
  // Exactly 60,000 ms would still keep the model; one more drops it.
  vi.advanceTimersByTime(60_001);
  expect(getListRM()).not.toBe(first);
  expect(first.dropFromCache).toHaveBeenCalledOnce();
});
