/*
 * Runs the bus services against a real `dbus-daemon` that the tests start for themselves, with
 * `desktop` in the role of the system's services and `buses` as the client under test. Where the
 * order of messages or the clock matters, a test uses fake buses or fake timers instead. The
 * connections are shared, and names that `desktop` takes stay taken for later tests.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { defineInterface, type MessageBus, sessionBus } from 'dbus-native';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { MessageBuses } from './messageBus.ts';
import { Network } from './network.ts';
import { Notifications } from './notifications.ts';
import { Power } from './power.ts';

let daemon: ChildProcess;
/** The desktop's services, played by this test on a bus of its own. */
let desktop: MessageBus;
let buses: MessageBuses;

beforeAll(async () => {
  // `--nofork` keeps the daemon a child of this process, so that `kill` reaches it;
  // `--print-address` makes it write its address, the first thing read from its output.
  daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address']);
  const [line] = await once(daemon.stdout ?? daemon, 'data');
  const busAddress = String(line).trim();
  desktop = sessionBus({ busAddress });
  // Both kinds point to the same daemon, so `desktop` can play system services too.
  buses = new MessageBuses({
    DBUS_SESSION_BUS_ADDRESS: busAddress,
    DBUS_SYSTEM_BUS_ADDRESS: busAddress,
  });
});

afterAll(async () => {
  await desktop.close();
  daemon.kill();
  await once(daemon, 'exit');
});

it('shows texts as they are and reports clicks to the notification they belong to', async () => {
  const notifications = new Notifications(buses, { id: 'test-mail', name: 'Test Mail' });
  const notification = { title: '<Ann>', body: '1 < 2 & <b>3</b>' };
  // Has to come before `ownName` below: as long as nobody has the name, the calls fail and `show`
  // resolves to nothing.
  expect(await notifications.show(notification)).toBeUndefined();

  const notify = vi.fn();
  const service = defineInterface({
    name: 'org.freedesktop.Notifications',
    methods: {
      GetCapabilities: { out: { capabilities: 'as' }, handler: () => ['body-markup'] },
      Notify: {
        in: {
          application: 's',
          replaces: 'u',
          icon: 's',
          title: 's',
          body: 's',
          actions: 'as',
          hints: 'a{sv}',
          timeout: 'i',
        },
        out: { id: 'u' },
        handler: ({ title, body, actions }) => {
          notify(title, body, actions);
          // The number of calls so far serves as the id, so the two notifications below get 1 and
          // 2.
          return notify.mock.calls.length;
        },
      },
    },
    signals: { ActionInvoked: { args: { id: 'u', key: 's' } } },
  });
  // The object is exported before the name is taken, so whoever finds the service also finds its
  // methods.
  await desktop.export('/org/freedesktop/Notifications', service);
  await desktop.ownName('org.freedesktop.Notifications');

  const [onClick, onAction, onOtherClick] = [vi.fn(), vi.fn(), vi.fn()];
  const actions = [{ id: 'delay', label: 'Later' }];
  expect(await notifications.show({ ...notification, actions, onClick, onAction })).toBeDefined();
  expect(await notifications.show({ ...notification, onClick: onOtherClick })).toBeDefined();
  // The body is escaped because the service announces `body-markup`; the title goes out as it is.
  // The `default` pair leads the actions because `onClick` is given.
  expect(notify.mock.calls[0]).toEqual([
    '<Ann>',
    '1 &lt; 2 &amp; &lt;b&gt;3&lt;/b&gt;',
    ['default', 'Test Mail', 'delay', 'Later'],
  ]);
  service.emit.ActionInvoked?.(1, 'delay');
  service.emit.ActionInvoked?.(1, 'default');
  // Signals take their way through the daemon, hence the wait. `delay` was sent before `default`,
  // so once the click is here, `onAction` can be checked without waiting.
  await vi.waitFor(() => expect(onClick).toHaveBeenCalledTimes(1));
  expect(onAction.mock.calls).toEqual([['delay']]);
  expect(onOtherClick).not.toHaveBeenCalled();
});

it('notices a click that comes together with the id of its notification', async () => {
  const listeners = new Map<string, (...values: unknown[]) => void>();
  // Keeps the answer to `Notify` open until the test releases the id.
  const id = Promise.withResolvers<number>();
  const call = vi.fn(async (_kind: string, { member }: { member: string }) =>
    member === 'Notify' ? id.promise : [],
  );
  const notifications = new Notifications(
    { call, listen: async (_kind, { member }, listener) => void listeners.set(member, listener) },
    { id: 'test-mail', name: 'Test Mail' },
  );
  const onClick = vi.fn();
  const shown = notifications.show({ title: 'Ann', body: 'Hello', onClick });
  // The two calls are `GetCapabilities` and `Notify`; from here on, `show` waits only for its id.
  await vi.waitFor(() => expect(call).toHaveBeenCalledTimes(2));
  id.resolve(7);
  // Both signals come before `show` has noted 7. It finds the click handler only because the
  // listeners put their work off with `setImmediate`, which also keeps the click ahead of the
  // closing that deletes the entry.
  listeners.get('ActionInvoked')?.(7, 'default');
  listeners.get('NotificationClosed')?.(7, 2);
  await shown;
  await vi.waitFor(() => expect(onClick).toHaveBeenCalledTimes(1));
});

it('follows sleep and network as the system reports them', async () => {
  const manager = defineInterface({
    name: 'org.freedesktop.NetworkManager',
    properties: { State: { type: 'u', access: 'read', get: () => 20 } },
    signals: { StateChanged: { args: { state: 'u' } } },
  });
  const login = defineInterface({
    name: 'org.freedesktop.login1.Manager',
    signals: { PrepareForSleep: { args: { isBeginning: 'b' } } },
  });
  await desktop.export('/org/freedesktop/NetworkManager', manager);
  await desktop.export('/org/freedesktop/login1', login);
  for (const name of ['NetworkManager', 'login1']) await desktop.ownName(`org.freedesktop.${name}`);

  const [network, power] = [new Network(buses), new Power(buses)];
  const seen: unknown[] = [];
  network.onChange((online) => seen.push(online));
  power.onSuspend(() => seen.push('sleep'));
  power.onResume(() => seen.push('awake'));
  // Wait for offline before 70 is sent: while `Network` still holds its initial `true`, 70 would
  // be no change and `seen` would lack an entry.
  await vi.waitFor(() => expect(network.isOnline()).toBe(false));
  manager.emit.StateChanged?.(70);
  login.emit.PrepareForSleep?.(true);
  login.emit.PrepareForSleep?.(false);
  await vi.waitFor(() => expect(seen).toEqual([false, true, 'sleep', 'awake']));
  expect(new Network(new MessageBuses({})).isOnline()).toBe(true);
});

it('notices by the clock that the machine has slept, where no service tells', () => {
  // The interval and `Date` are faked together, as `Power` compares one with the other.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const onResume = vi.fn();
  new Power(new MessageBuses({})).onResume(onResume);
  // Twelve checks, each 5 seconds after the last, stay below the limit of 20 seconds.
  vi.advanceTimersByTime(60_000);
  expect(onResume).not.toHaveBeenCalled();
  // Moves the clock by an hour without running the interval. The next check sees a gap of 3,605
  // seconds and reports; the one after it sees 5 again, hence exactly one call.
  vi.setSystemTime(Date.now() + 3_600_000);
  vi.advanceTimersByTime(10_000);
  expect(onResume).toHaveBeenCalledOnce();
});
