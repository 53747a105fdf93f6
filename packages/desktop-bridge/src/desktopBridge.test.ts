/*
 * Runs both ends of the bridge in one process, with two maps per page in place of the message
 * channels. A call goes from the client through the page's provider to the handler that the bridge
 * module put in the main map, and its outcome comes back as a promise. A push goes the other way,
 * through the page map to the listeners that the start script keeps.
 */
import { afterEach, expect, it, vi } from 'vitest';
import {
  BridgeFragment,
  BridgeModule,
  type BridgePage,
  createBridgeClient,
  createBridgeStartScript,
  readBridgeProvider,
} from './index.ts';

interface Clock {
  methods: { add(a: number, b: number): number; whoCalls(): number; fail(): void };
  events: { tick: [count: number] };
}

const config = {
  globalName: 'TestBridge',
  channels: { invokeMain: 'invoke', subscribe: 'subscribe', sendToRemote: 'push' },
};

afterEach(() => Reflect.deleteProperty(globalThis, config.globalName));

/** A page and its window, wired as the desktop host does it. */
function openPage(bridge: BridgeModule, id: number) {
  type Channel = (...args: unknown[]) => unknown;
  const main = new Map<string, (event: { sender: BridgePage }, ...args: unknown[]) => unknown>();
  const page = new Map<string, Channel>();
  const window: BridgePage = {
    id,
    messages: {
      handle: (channel, handler) => main.set(channel, handler),
      send: (channel, ...args) => page.get(channel)?.(...args),
    },
  };
  // Fills the main map, so it comes before any call; without a handler there, invoke would resolve
  // to undefined instead of failing.
  const disconnect = bridge.connectPage(window);
  const globals: Record<string, unknown> = {};
  // The script is the text of a function. The parameter named globalThis shadows the real one, so
  // each page gets its own provider; on a shared global the second page could not redefine the
  // read-only property.
  const run = new Function('globalThis', `return ${createBridgeStartScript(config)}`)(globals);
  run({
    // Being async, this turns an error thrown in a handler or in the handler lookup into a
    // rejected promise.
    invoke: async (channel: string, ...args: unknown[]) =>
      main.get(channel)?.({ sender: window }, ...args),
    on: (channel: string, listener: Channel) => page.set(channel, listener),
  });
  const provider = globals[config.globalName] as Parameters<typeof createBridgeClient>[0];
  return { window, disconnect, norvo: createBridgeClient<{ clock: Clock }>(provider) };
}

const createClock = () =>
  new BridgeFragment<Clock>('clock', {
    add: (_event, a, b) => a + b,
    whoCalls: async (event) => event.sender.id,
    fail() {
      throw new Error('broken');
    },
  });

it('carries calls to the handler, and responses and failures back', async () => {
  const bridge = new BridgeModule(config.channels);
  bridge.registerFragment(createClock());
  const { norvo } = openPage(bridge, 7);
  expect(await norvo.clock.add(1, 2)).toBe(3);
  expect(await norvo.clock.whoCalls()).toBe(7);
  await expect(norvo.clock.fail()).rejects.toThrow('broken');
  // The client makes a member for whatever name is requested, so unknown names are refused only in
  // the main process.
  const unknown = norvo as unknown as Record<string, Record<string, () => Promise<unknown>>>;
  await expect(unknown.clock?.toString?.()).rejects.toThrow('No method "toString"');
  await expect(unknown.other?.add?.()).rejects.toThrow('in the namespace "other"');
});

it('pushes events to the pages that listen, or to one of them, until they stop', async () => {
  const bridge = new BridgeModule(config.channels);
  const clock = createClock();
  expect(() => clock.send('tick', 1)).toThrow('fragment is not bind to bridge');
  bridge.registerFragment(clock);
  const [first, second] = [openPage(bridge, 1), openPage(bridge, 2)];
  const [atFirst, atSecond] = [vi.fn(), vi.fn()];
  const stop = first.norvo.clock.on('tick', (_event, count) => atFirst(count));
  second.norvo.clock.on('tick', (_event, count) => atSecond(count));
  await Promise.resolve();

  clock.send('tick', 1);
  clock.sendToWebcontents(second.window, 'tick', 2);
  // This empties only the page's own listener set; the bridge still sends tick 3 to the first
  // page, where nobody takes it. Disconnecting the second page removes its subscriptions, so
  // nothing is sent there.
  stop();
  second.disconnect();
  clock.send('tick', 3);
  expect(atFirst.mock.calls).toEqual([[1]]);
  expect(atSecond.mock.calls).toEqual([[1], [2]]);
});

it('finds no provider in a page that was given none', () => {
  expect(readBridgeProvider(config.globalName)).toBeUndefined();
});
