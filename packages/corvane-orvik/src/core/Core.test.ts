/*
 * Exercises `Core` through a subclass that records batches instead of delivering them. Fake timers
 * let the merge delay pass on demand, so a test logs, runs the timers and reads back the decoded
 * events.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ORVIKPluginEvent } from '../plugins/event.ts';
import { decodeBatch } from './batch.ts';
import { Core } from './Core.ts';
import type { Fields } from './values.ts';

class TestTracker extends Core {
  readonly sent: string[] = [];
  send(text: string): void {
    this.sent.push(text);
  }
  get events() {
    return this.sent.map(decodeBatch);
  }
}

const create = (config: Fields = {}) => new TestTracker({ pid: 'p', ...config });

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('holds events back until the user is known, and sends them in order with the newest settings', () => {
  const tracker = create({ requiredFields: ['uid'] });
  for (let n = 0; n < 10; n++) tracker.log('event', { n });
  tracker.setConfig('dim5', 'a.example');
  vi.runAllTimers();
  // While `uid` is missing, records stay in `_reqQueue` and no merge timer is started, so running
  // the timers sends nothing.
  expect(tracker.sent).toEqual([]);
  tracker.setConfig({ uid: 'ann@a.example' });
  vi.runAllTimers();
  const [batch = []] = tracker.events;
  expect(batch.map(({ n }) => n)).toEqual([...'0123456789']);
  // `dim5` was set after the events were logged but still reaches them, because the common fields
  // are encoded when the batch is sent.
  expect(batch[9]).toMatchObject({ uid: 'ann@a.example', dim5: 'a.example', type: 'event' });
  expect(batch[0]).not.toHaveProperty('requiredFields');

  const crowded = create({ requiredFields: ['uid'] });
  for (let n = 0; n < 600; n++) crowded.log('event');
  // Of 600 events the first 500 are kept; `log` drops the rest once the queue is full.
  expect(crowded._reqQueue).toHaveLength(500);
});

it('sends what was logged before a change with the old settings', () => {
  const tracker = create({ uid: 'ann', nested: { a: 1 } });
  tracker.log('event');
  // Equal values are no change, even in a new nested object, so the waiting event isn't flushed.
  tracker.setConfig({ uid: 'ann', nested: { a: 1 } });
  expect(tracker.sent).toEqual([]);
  // A real change first sends what is queued, which is why the first event still carries `ann`.
  tracker.setConfig('uid', 'ben');
  tracker.setConfig({ nested: { b: 2 } });
  // Sent at once, so the second batch is there without running the timers.
  tracker.log('event', {}, { combo: false });
  expect(tracker.events.map(([event]) => [event?.uid, event?.nested])).toEqual([
    ['ann', '{"a":1}'],
    ['ben', '{"a":1,"b":2}'],
  ]);
});

it('splits batches at the limit, and drops only what cannot be written', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const tracker = create({ urlLimit: 1000 });
  const circle: Fields = {};
  circle.self = circle;
  // Two texts of 600 exceed the limit of 1000 together, so they go in separate batches. The lone
  // surrogate can't be encoded and costs only its own record, with the one warning. The text of
  // 2000 is over the limit by itself and still leaves, alone.
  for (const text of ['a'.repeat(600), '\ud800', 'b'.repeat(600), 'c'.repeat(2000), 'd']) {
    tracker.log('event', { text, circle, empty: '' });
  }
  vi.runAllTimers();
  const texts = tracker.events.map((batch) => batch.map(({ text }) => text?.[0]).join(''));
  expect(texts).toEqual(['a', 'b', 'c', 'd']);
  expect(tracker.events[0]?.[0]).not.toHaveProperty('circle');
  expect(warn).toHaveBeenCalledTimes(1);
});

it('registers each plug-in once, and runs hooks first', async () => {
  const tracker = create();
  const plugin = vi.fn((_tracker: Core, config?: string) => ({ config }));
  const first = tracker.use(plugin, 'one');
  // The second registration, with `two`, returns the object made with `one`, and the plug-in isn't
  // called again.
  expect(tracker.use([[plugin, 'two'], ORVIKPluginEvent])).toEqual([first, expect.any(Function)]);
  expect(plugin).toHaveBeenCalledTimes(1);

  const wrapped = vi.fn();
  // An array from the hook replaces the arguments, and anything else keeps them. A promise delays
  // the call until it resolves, so `later` comes last, and a rejected one prevents the call.
  tracker.before(wrapped, () => ['replaced'])('given');
  tracker.before(wrapped, () => undefined)('given');
  tracker.before(wrapped, async () => ['later'])('given');
  tracker.before(wrapped, async () => Promise.reject(new Error('no')))('never');
  await vi.waitFor(() => expect(wrapped.mock.calls).toEqual([['replaced'], ['given'], ['later']]));
});

// In these cases `p4` is `CLK` unless a fourth argument or `et` sets it, with `et` winning over
// `d`. `undefined` stands for arguments from which nothing may be sent.
it.each([
  [['name'], { p1: 'name', p4: 'CLK' }],
  [['a', 'b', 'c', 'd'], { p1: 'a', p2: 'b', p3: 'c', p4: 'd' }],
  [['a', true, 3, 'd', { et: 'EXP', xpath: '/p', c1: 'x' }], { p3: '3', p4: 'EXP', p5: '/p' }],
  [['a', { c1: 'x' }, 'b'], undefined],
  [[], undefined],
])('logs the event %j', (args, expected) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const tracker = create();
  tracker.use(ORVIKPluginEvent)(...args);
  vi.runAllTimers();
  if (expected) expect(tracker.events[0]?.[0]).toMatchObject(expected);
  else expect(tracker.sent).toEqual([]);
});
