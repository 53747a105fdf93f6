/*
 * Starts a private D-Bus daemon for one test and plays the desktop panel on it: it records tray
 * registrations and notifications, and acts as the user who clicks them. The application reaches
 * it through the returned environment. Tray calls go to the item registered last, so they need the
 * tray shown and an item registered first. The daemon and the connection end with the test.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { defineInterface, sessionBus, toPlain, Variant } from 'dbus-native';
import { onTestFinished } from 'vitest';

const watcherName = 'org.kde.StatusNotifierWatcher';
type MenuNode = [id: number, properties: { label?: string }, children: MenuNode[]];

/** A session bus with what a desktop's panel puts on it: a tray and a notification service. */
export async function startPanel() {
  const daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address']);
  // The daemon prints its address when it is ready, so the first output both gives the address and
  // tells that clients can connect.
  const busAddress = String((await once(daemon.stdout, 'data'))[0]).trim();
  const bus = sessionBus({ busAddress });
  // The connection closes before its daemon is killed, so that it isn't cut off from the other
  // end.
  onTestFinished(async () => {
    await bus.close();
    daemon.kill();
  });

  const items: string[] = [];
  // The object is exported here, but its well-known name is not owned until `showTray`, so until
  // then an application finds no tray on this bus.
  await bus.export(
    '/StatusNotifierWatcher',
    defineInterface({
      name: watcherName,
      properties: { IsStatusNotifierHostRegistered: { type: 'b', access: 'read', value: true } },
      methods: {
        RegisterStatusNotifierItem: {
          in: { service: 's' },
          handler: ({ service }) => void items.push(service),
        },
      },
    }),
  );
  const notifications: { title: string; body: string }[] = [];
  const notifier = defineInterface({
    name: 'org.freedesktop.Notifications',
    methods: {
      GetCapabilities: { out: { capabilities: 'as' }, handler: () => ['actions', 'body-markup'] },
      Notify: {
        in: {
          app: 's',
          replaces: 'u',
          icon: 's',
          title: 's',
          body: 's',
          actions: 'as',
          hints: 'a{sv}',
          timeout: 'i',
        },
        out: { id: 'u' },
        // `push` returns the new length, which serves as the notification's id: the first gets 1,
        // the second 2. `clickNotification` relies on this when it adds 1 to an index.
        handler: ({ title, body }) => notifications.push({ title, body }),
      },
    },
    signals: { ActionInvoked: { args: { id: 'u', key: 's' } } },
  });
  await bus.export('/org/freedesktop/Notifications', notifier);
  await bus.ownName('org.freedesktop.Notifications');

  let menuUpdates = 0;
  bus.signals.on(
    bus.mangle('/MenuBar', 'com.canonical.dbusmenu', 'LayoutUpdated'),
    () => menuUpdates++,
  );
  // The listener above only sorts signals that arrive; this rule makes the daemon deliver them to
  // this connection at all.
  await bus.addMatch("type='signal',member='LayoutUpdated'");

  const call = async <T>(
    path: string,
    name: string,
    member: string,
    signature: string,
    body: unknown[],
  ) =>
    toPlain<T>(
      await bus.invoke({
        destination: items.at(-1),
        path,
        interface: name,
        member,
        signature,
        body,
      }),
    );
  // Asks for the layout from the root item 0, at unlimited depth (-1) and with all properties (an
  // empty list). The reply holds a revision and the root node, so `layout[1][2]` is the root's
  // children.
  async function readMenu(): Promise<MenuNode[]> {
    const layout = await call<[number, MenuNode]>(
      '/MenuBar',
      'com.canonical.dbusmenu',
      'GetLayout',
      'iias',
      [0, -1, []],
    );
    return layout[1][2];
  }

  return {
    environment: { DBUS_SESSION_BUS_ADDRESS: busAddress },
    items,
    notifications,
    clickNotification: (index: number, action = 'default') =>
      notifier.emit.ActionInvoked?.(index + 1, action),
    /** The tray exists until the result is released. */
    showTray: () => bus.ownName(watcherName),
    readIcon: () =>
      call<{ ToolTip: string[]; IconName: string; IconPixmap: unknown[] }>(
        '/StatusNotifierItem',
        'org.freedesktop.DBus.Properties',
        'GetAll',
        's',
        ['org.kde.StatusNotifierItem'],
      ),
    clickIcon: () =>
      call('/StatusNotifierItem', 'org.kde.StatusNotifierItem', 'Activate', 'ii', [0, 0]),
    countMenuUpdates: () => menuUpdates,
    // Separators carry no label and read as '-', which lets a test compare the whole menu as a
    // list of strings.
    readLabels: async () => (await readMenu()).map(([, { label = '-' }]) => label),
    async choose(label: string) {
      // The id is looked up in a fresh layout on each call, because ids may change when the menu
      // is rebuilt, for example in another language.
      const [id] = (await readMenu()).find(([, properties]) => properties.label === label) ?? [];
      await call('/MenuBar', 'com.canonical.dbusmenu', 'Event', 'isvu', [
        id,
        'clicked',
        new Variant('s', ''),
        0,
      ]);
    },
  };
}
