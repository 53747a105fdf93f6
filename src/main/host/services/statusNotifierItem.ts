/*
 * Puts a tray icon on the session bus and keeps track of whether a panel shows it. The constructor
 * starts `#publish`, which exports the icon and its menu, subscribes to the watcher and then
 * registers with it. Each later sign from the watcher leads to `#register`, `#refresh` or directly
 * to `#setShown`, which tells the `shownChanged` listeners. `destroy` ends this for good by
 * closing the connection.
 */
import type { DefinedInterface } from 'dbus-native';
import type { Icon } from '../desktop/applicationIcon.ts';
import { escapeMarkup } from '../escapeMarkup.ts';
import type { HostMenuItem, HostTray, HostTrayEvents, Unsubscribe } from '../hostTypes.ts';
import { BusMenu } from './busMenu.ts';
import type { MessageBuses } from './messageBus.ts';

const watcher = {
  destination: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  interface: 'org.kde.StatusNotifierWatcher',
};
/**
 * Registration passes only a bus name, so the item has to be at the path where watchers look by
 * convention.
 */
const itemPath = '/StatusNotifierItem';
const menuPath = '/MenuBar';

export interface StatusNotifierOptions {
  /** A connection of its own: closing it is how an icon is removed. */
  buses: MessageBuses;
  application: { id: string; name: string };
  image: string;
  /** For panels that can't load `image` from its path. */
  getIcons(): Promise<Icon[]>;
}

/** A tray icon, as Linux panels show them: an object on the session bus that a watcher lists. */
export class StatusNotifierItem implements HostTray {
  readonly #options: StatusNotifierOptions;
  readonly #menu = new BusMenu();
  readonly #listeners: { [Name in keyof HostTrayEvents]: Set<HostTrayEvents[Name]> } = {
    click: new Set(),
    rightClick: new Set(),
    shownChanged: new Set(),
  };
  /**
   * Unset until the objects are exported, and again after `destroy`.
   */
  #item: DefinedInterface | undefined;
  #toolTip: string;
  #isShown = false;
  #isDestroyed = false;

  constructor(options: StatusNotifierOptions) {
    this.#options = options;
    this.#toolTip = options.application.name;
    // Without a session bus there is no tray, which `isShown` reports.
    this.#publish().catch(() => this.#setShown(false));
  }

  get isShown(): boolean {
    return this.#isShown;
  }

  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  setMenu(items: readonly HostMenuItem[]): void {
    this.#menu.setItems(items);
  }

  /**
   * Before the item is published, this only stores the text; the `ToolTip` property reads it
   * whenever a panel asks. Afterwards the signal tells the panel to do so.
   */
  setToolTip(text: string): void {
    this.#toolTip = text;
    this.#item?.emit.NewToolTip?.();
  }

  setTitle(): void {
    // Only the macOS menu bar shows text beside an icon.
  }

  on<Name extends keyof HostTrayEvents>(name: Name, listener: HostTrayEvents[Name]): Unsubscribe {
    this.#listeners[name].add(listener);
    return () => this.#listeners[name].delete(listener);
  }

  /**
   * The flag comes first, so an answer still on its way to `#refresh` can't show the icon again.
   * Listeners hear of the change before the connection closes, and the later `close` event finds
   * nothing left to report.
   */
  destroy(): void {
    this.#isDestroyed = true;
    this.#item = undefined;
    this.#menu.dispose();
    this.#setShown(false);
    void this.#options.buses.close();
  }

  async #publish(): Promise<void> {
    const { buses, application, image, getIcons } = this.#options;
    const bus = await buses.connect('session');
    const [library, icons] = await Promise.all([import('dbus-native'), getIcons()]);
    // `destroy` may have been called while the connection, the library or the icons were awaited.
    if (this.#isDestroyed) return;
    const constant = (type: string, value: unknown) => ({ type, access: 'read', value }) as const;
    const press = (name: 'click' | 'rightClick') => ({
      in: { x: 'i', y: 'i' },
      // The panel passes the position of the click, which goes on to the listeners unchanged.
      handler: ({ x, y }: { x: number; y: number }) => {
        for (const listener of this.#listeners[name]) listener({ x, y });
      },
    });
    const item = library.defineInterface({
      name: 'org.kde.StatusNotifierItem',
      properties: {
        Category: constant('s', 'Communications'),
        Id: constant('s', application.id),
        Title: constant('s', application.name),
        Status: constant('s', 'Active'),
        IconName: constant('s', image),
        IconPixmap: constant('a(iiay)', icons.map(toPixmap)),
        ItemIsMenu: constant('b', false),
        Menu: constant('o', menuPath),
        ToolTip: {
          type: '(sa(iiay)ss)',
          access: 'read',
          // The first line becomes the title, the rest the description, which may hold markup and
          // is therefore escaped. `Inbox`, `2 new` and `1 < 2` on three lines give the title
          // `Inbox` and the text `2 new`, `1 &lt; 2`.
          get: () => {
            const [title = '', ...details] = this.#toolTip.split('\n');
            return ['', [], title, escapeMarkup(details.join('\n'))];
          },
        },
      },
      methods: {
        Activate: press('click'),
        SecondaryActivate: press('click'),
        ContextMenu: press('rightClick'),
      },
      signals: { NewToolTip: {} },
    });
    // Both objects must be there before `#register` runs, as the watcher and its panels may read
    // them as soon as they know the name.
    await bus.export(itemPath, item);
    await bus.export(menuPath, this.#menu.define(library));
    this.#item = item;
    bus.connection.on('close', () => this.#setShown(false));

    // The panel can start after us, crash and come back.
    const { destination: sender, path, interface: interfaceName } = watcher;
    // The signals only prompt a new query, since one panel may leave while another remains.
    for (const member of ['StatusNotifierHostRegistered', 'StatusNotifierHostUnregistered']) {
      await buses.listen('session', { sender, path, interfaceName, member }, () => this.#refresh());
    }
    // A watcher that has restarted knows nothing of earlier registrations, so the icon registers
    // again. When the watcher leaves, no panel can find the icon.
    await buses.watchName('session', sender, (hasOwner) => {
      if (hasOwner) void this.#register();
      else this.#setShown(false);
    });
    // Covers a watcher that is already running, for which `watchName` reports no change.
    await this.#register();
  }

  async #register(): Promise<void> {
    const registration = { member: 'RegisterStatusNotifierItem', signature: 's' };
    try {
      const { name } = await this.#options.buses.connect('session');
      await this.#options.buses.call('session', { ...watcher, ...registration, body: [name] });
      // A successful registration doesn't mean that the icon is visible: a watcher can run without
      // a panel.
      await this.#refresh();
    } catch {
      // This desktop has no tray.
      this.#setShown(false);
    }
  }

  async #refresh(): Promise<void> {
    const { variantValue } = await import('dbus-native');
    const hasPanel = await this.#options.buses
      .call('session', {
        ...watcher,
        interface: 'org.freedesktop.DBus.Properties',
        member: 'Get',
        signature: 'ss',
        body: [watcher.interface, 'IsStatusNotifierHostRegistered'],
      })
      .then(variantValue, () => false);
    // A failed query arrives as `false` and counts as not shown. The flag is read after the wait,
    // as `destroy` may have come in between.
    this.#setShown(hasPanel === true && !this.#isDestroyed);
  }

  #setShown(isShown: boolean): void {
    // Several paths report the same state, such as a lost connection after `destroy`; listeners
    // hear only of real changes.
    if (isShown === this.#isShown) return;
    this.#isShown = isShown;
    for (const listener of this.#listeners.shownChanged) listener(isShown);
  }
}

/** The bus carries pixels in network byte order. */
function toPixmap({ width, height, pixels }: Icon) {
  // `swap32` works in place, so `slice` first copies the pixels to keep the icon's own intact. On
  // a little-endian machine, 0x11223344 lies in memory as 44 33 22 11 and goes out as 11 22 33 44.
  return [width, height, Buffer.from(pixels.slice().buffer).swap32()];
}
