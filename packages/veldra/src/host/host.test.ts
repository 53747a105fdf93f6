/*
 * Runs the host functions through their index against a fake bridge on `globalThis.pallwick`. The
 * fake records requests in `calls`, answers them through `respond` and hands over the listener for
 * events as `deliver`. The bridge is new for each test, but the modules are imported once, so
 * their own state lasts from test to test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChannelEvent } from './environment.ts';
import * as host from './index.ts';

/**
 * The fake looks this up at each call, so a test can change the answer midway.
 */
let respond: (name: string, params: object) => unknown;
/**
 * Has a value only once the tested code has passed its listener to `onChannelEvent`.
 */
let deliver: (event: ChannelEvent) => void;
const calls: [name: string, params: object][] = [];

beforeEach(() => {
  calls.length = 0;
  respond = () => undefined;
  globalThis.pallwick = {
    platform: 'android',
    version: '2.4.0',
    language: 'en',
    invoke: async (name, params) => {
      calls.push([name, params]);
      return respond(name, params);
    },
    onChannelEvent(listener) {
      deliver = listener;
    },
  };
});

afterEach(() => {
  // Channels outlive a test, and one left over would show up where a test expects no namespaces.
  for (const namespace of host.getAllChannelNamespaces()) host.destroyChannel(namespace);
  globalThis.pallwick = undefined;
});

// Parts compare as numbers: 2.10 is above 2.9 because 10 > 9. In 2.x the x becomes 0, which equals
// 2.0.
test.each([
  ['2.7.0', '2.7.0', true],
  ['2.8', '2.7.9', true],
  ['2.7', '2.7.1', true],
  ['2.7.1', '2.7', false],
  ['2.10', '2.9', true],
  ['2.x', '2.0', true],
  ['1.9.9', '2.0.0', false],
])('compares version %s with %s', (origin, target, isAtLeast) => {
  expect(host.compareVersion(origin, target)).toBe(isAtLeast);
});

test('fills in default parameters, which a call can replace', async () => {
  await host.openLink$({ url: 'https://example.com', showMenuBar: false });
  await host.toast$();
  expect(calls).toEqual([
    ['biz.util.openLink', { credible: true, showMenuBar: false, url: 'https://example.com' }],
    ['device.notification.toast', { text: 'toast', duration: 3, delay: 0 }],
  ]);
});

test('refuses what the host is too old for, or what needs a host', async () => {
  // Changes the bridge in place. The environment is read at each call, so the old version takes
  // effect at once.
  Object.assign(globalThis.pallwick ?? {}, { platform: 'pc', version: '2.6.9' });
  await expect(host.openLink$()).rejects.toMatchObject({ code: 'notSupported' });
  await host.alert$({ message: 'Hello' });
  // The refused `openLink$` is missing here, because the version check comes before the bridge is
  // called.
  expect(calls).toEqual([['device.notification.alert', { message: 'Hello' }]]);
  globalThis.pallwick = undefined;
  await expect(host.alert$()).rejects.toMatchObject({ code: 'notInPallwick' });
  expect(host.getENV().platform).toBe('notInPallwick');
});

test('asks for the functions of the host until it has told them', async () => {
  const jsApiList = ['biz.util.openLink', 'biz.util.open'];
  const refusal = new Error('busy');
  respond = () => Promise.reject(refusal);
  // The failed request is logged as a warning, which this keeps out of the test's output.
  vi.spyOn(console, 'warn').mockImplementationOnce(() => undefined);
  await expect(host.checkJsApi({ jsApiList })).rejects.toBe(refusal);
  respond = () => ({ 'biz.util': ['openLink'], device: ['info'] });
  expect(await host.checkJsApi({ jsApiList })).toEqual({
    'biz.util.openLink': true,
    'biz.util.open': false,
  });
  expect(await host.getAllJsApi()).toEqual(['biz.util.openLink', 'device.info']);
  // One request failed and one filled the cache, which then answered `getAllJsApi`. The count
  // holds only while no earlier test fills that cache.
  expect(calls).toHaveLength(2);
});

test('delivers the events of a channel to its listeners', async () => {
  const [plain, caching] = [vi.fn(), vi.fn()];
  const event = { namespace: 'mail', eventName: 'sent', data: 1 };
  respond = () => ({ ...event, isCached: true });
  const channel = host.getChannel('mail');
  await channel.subscribe('sent', plain);
  // Subscribing the same listener twice must not double its events: `plain` gets the 2 below once.
  await channel.subscribe('sent', plain);
  expect(plain).not.toHaveBeenCalled();
  await channel.subscribe('sent', caching, { useCache: true });
  expect(caching).toHaveBeenCalledExactlyOnceWith({ ...event, isCached: true });

  deliver({ ...event, data: 2 });
  deliver({ ...event, namespace: 'calendar' });
  deliver({ ...event, data: undefined });
  // Of these four events, the one from another namespace and the one without data reach nobody,
  // and the cached one reaches only `caching`. Its 1 came from the answer to the subscription.
  deliver({ ...event, data: 3, isCached: true });
  expect(plain.mock.calls.map(([{ data }]) => data)).toEqual([2]);
  expect(caching.mock.calls.map(([{ data }]) => data)).toEqual([1, 2, 3]);

  channel.unsubscribe('sent', caching);
  // A repeated unsubscription must do nothing.
  channel.unsubscribe('sent', caching);
  host.destroyChannel('mail');
  channel.publishCurrentInnerEvent(event);
  expect(plain).toHaveBeenCalledTimes(1);
  expect(host.getAllChannelNamespaces()).toEqual([]);
});

test('publishes through the host, and refuses a subscription without a name', async () => {
  const channel = host.getChannel('mail');
  await channel.publish('sent', 1, { shouldUpdateCache: true });
  await channel.publish('sent', 2);
  const params = { namespace: 'mail', eventName: 'sent' };
  expect(calls).toEqual([
    ['internal.channel.publish', { ...params, data: 1, shouldUpdateCache: true }],
    ['internal.channel.publish', { ...params, data: 2 }],
  ]);
  // The error is thrown by the call itself and not as a rejection, hence the wrapping function.
  expect(() => channel.subscribe('', vi.fn())).toThrow(
    'eventName is null or listener is not a function, subscribe fail',
  );
  expect(() => channel.unsubscribe('', vi.fn())).toThrow('unsubscribe fail');
});

test('tells the runtimes apart', () => {
  // `Object.create` makes these names inherited ones, which must count too.
  const navigator = { localStorage: 1, location: 1, navigator: 1, XMLHttpRequest: 1 };
  const modules = { config: 1, requireModule: 1, document: 1 };
  expect(host.whichOneRuntime({ window: Object.create(navigator) })).toBe('webView');
  expect(host.whichOneRuntime({ window: {}, nativeRuntime: modules })).toBe('nativeModules');
  // `in` throws for undefined, and the function turns that into false.
  expect(host.snifferMachine(['a'], undefined)).toBe(false);
});
