/*
 * Drives a real client whose transport collects the finished records in an array, so the tests
 * judge what would be sent. `Math.random` is mocked where sampling matters, and `console.warn`
 * where a failure is expected to be caught and reported.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createTraceClient, type Fields, type TraceConfig } from './createTraceClient.ts';

afterEach(() => {
  vi.restoreAllMocks();
});

function create(config: Partial<TraceConfig> = {}) {
  const sent: Fields[] = [];
  const client = createTraceClient({
    pid: 'corvane-desktop',
    transport: (record) => void sent.push(record),
    ...config,
  });
  return { client, sent };
}

// `times` is the truncated inverse of the rate: 0.3 gives 3 and 0.7 gives 1. Rates of 1 or more
// count once, and a configured 0 falls back to 1.
it.each([
  [1, 1],
  [0.5, 2],
  [0.3, 3],
  [0.7, 1],
  [2, 1],
  [0, 1],
])('keeps a sampling of %d as %d times', (sampling, times) => {
  vi.spyOn(Math, 'random').mockReturnValue(0.01);
  const { client, sent } = create({ sampling });
  client.log({ p1: 'a' });
  expect(sent[0]).toMatchObject({ times, sampling: sampling || 1 });
});

it('never samples failed requests away, and sends nothing when switched off', () => {
  // 0.5 lies above the rate of 0.01, so the successful request is dropped; the failed one passes
  // because its own sampling is set to 1.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const { client, sent } = create({ sampling: 0.01, c3: 'x', c11: 'y' });
  client.logApi({ url: '/a', success: true });
  client.logApi({ url: '/a', success: false, time: 3 });
  expect(sent).toHaveLength(1);
  expect(sent[0]).toMatchObject({ p1: '/a', p2: false, p5: 3, p10: 'xhr', times: 1, c3: 'x' });
  expect(sent[0]).toMatchObject({ type: 'api', env: 'prod', username: '', grey: '' });
  expect(sent[0]).not.toHaveProperty('c11');
  // Unlike a 0 in the configuration, a 0 on the item itself is kept as the rate and drops it.
  client.log({ sampling: 0 });
  client.setConfig({ enableSend: false });
  client.logApi({ url: '/a', success: false });
  expect(sent).toHaveLength(1);
});

it('goes on after a record that cannot be built', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { client, sent } = create();
  const broken = {
    get p1() {
      throw new Error('broken');
    },
  };
  // Pushed straight into the queue, since `log` would copy the item and trip over the getter at
  // once. Sending runs newest first, so the broken item fails between the two good ones.
  client.queue.push({ p1: 'older' }, broken as unknown as Fields);
  client.log({ p1: 'newer' });
  expect(sent.map(({ p1 }) => p1)).toEqual(['newer', 'older']);
  expect(warn).toHaveBeenCalledTimes(1);
  client.requiredFieldQueue.push({ p1: 'waiting' }, broken as unknown as Fields);
  client.sendRequiredFields();
  expect(sent.at(-1)).toMatchObject({ p1: 'waiting' });
});

it('holds items back until their required fields are known', () => {
  const { client, sent } = create({ requiredFields: ['uid', 'sid'] });
  client.log({ p1: 'a' });
  // Only one of the two required fields is known, so the item goes back to waiting.
  client.setConfig({ uid: 'ann' });
  expect(sent).toEqual([]);
  client.setConfig({ sid: '1' });
  expect(sent).toMatchObject([{ p1: 'a', uid: 'ann', sid: '1' }]);
  // An empty string counts as missing, so the next item waits until `sendRequiredFields` is called
  // without values, which sends it regardless.
  client.setConfig({ uid: '' });
  client.log({ p1: 'b' });
  client.sendRequiredFields();
  expect(sent).toHaveLength(2);
});

it('runs hooks around internal calls, plug-ins, and commands from before', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const removed: number[] = [];
  const remove = (n: number) => () => {
    removed.push(n);
    if (n === 2) throw new Error('no');
  };
  // Uninstalling walks nested arrays in order, and the second remover's error must not keep the
  // third from running.
  const plugin = () => [remove(1), [remove(2), remove(3)]];
  const { client, sent } = create({ plugins: [[plugin, undefined]] });
  // The first command names no operation and is skipped without a warning; the second still runs.
  client.pipe = [['nothing'], ['logCustom', { p1: 'early' }]];
  const seen = vi.fn();
  // Hooking wraps `send` before `install` does, and `install` keeps that wrapper along with its
  // hooks.
  client.before('send', seen);
  client.install();
  expect(client.pipe).toEqual([]);
  expect(sent).toMatchObject([{ p1: 'early', type: 'custom' }]);
  expect(seen).toHaveBeenCalledWith(expect.objectContaining({ p1: 'early' }));
  client.uninstall();
  expect(removed).toEqual([1, 2, 3]);
  expect(warn).toHaveBeenCalledTimes(1);
});
