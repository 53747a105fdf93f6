/*
 * Keeps a menu as a flat map from id to entry and serves it through the `com.canonical.dbusmenu`
 * interface. `setItems` builds the map anew and, once `define` has made the interface, emits
 * `LayoutUpdated` with a higher revision, on which a panel can fetch the layout again. The
 * handlers look ids up in the map of that moment, so layouts, properties and clicks refer to the
 * latest entries.
 */
import type * as DBus from 'dbus-native';
import type { HostMenuItem } from '../hostTypes.ts';

const rootId = 0;

/** A menu that a panel reads and clicks over the session bus. */
export class BusMenu {
  #items = new Map<number, { item: HostMenuItem; children: number[] }>();
  #lastId = rootId;
  #revision = 0;
  #published: DBus.DefinedInterface | undefined;

  /**
   * Creates the root entry, so a panel that asks before a menu is set gets an empty layout.
   */
  constructor() {
    this.setItems([]);
  }

  setItems(items: readonly HostMenuItem[]): void {
    this.#items = new Map();
    // Ids are never reused, so a click on an outdated menu can't run another entry.
    const add = (id: number, item: HostMenuItem): number => {
      // An entry takes its id before its submenu does. In a new menu, an entry with one child and
      // then a second entry get 1, 2 (the child) and 3; the next `setItems` goes on from 4.
      const children = (item.submenu ?? []).map((child) => add(++this.#lastId, child));
      this.#items.set(id, { item, children });
      return id;
    };
    add(rootId, { submenu: items });
    // Before `define` and after `dispose`, the optional chain skips the arguments too, so the
    // revision stays as it is. The root as parent says that the whole tree has changed.
    this.#published?.emit.LayoutUpdated?.(++this.#revision, rootId);
  }

  dispose(): void {
    this.#published = undefined;
  }

  /** The interface to export on the bus. */
  define({ defineInterface, Variant }: typeof DBus): DBus.DefinedInterface {
    const text = (value: string) => new Variant('s', value);
    const propertiesOf = (id: number) => {
      // An id that is no longer in the map gets an empty label instead of an error.
      const { type, label = '', submenu } = this.#items.get(id)?.item ?? {};
      if (type === 'separator') return { type: text(type) };
      // A single underscore marks an access key.
      const properties = { label: text(label.replaceAll('_', '__')) };
      // An empty submenu counts as one too, as an empty array is truthy.
      return submenu ? { ...properties, 'children-display': text('submenu') } : properties;
    };
    // `depth` counts the levels still to come: 1 gives an entry and its children, whose own lists
    // stay empty. A depth of -1 never reaches 0, so it gives the whole tree.
    const layoutOf = (id: number, depth: number): unknown[] => [
      id,
      propertiesOf(id),
      (depth === 0 ? [] : (this.#items.get(id)?.children ?? [])).map(
        (child) => new Variant('(ia{sv}av)', layoutOf(child, depth - 1)),
      ),
    ];
    const handleEvent = (id: number, name: string) => {
      if (name === 'clicked') this.#items.get(id)?.item.click?.();
    };

    this.#published = defineInterface({
      name: 'com.canonical.dbusmenu',
      properties: {
        Version: { type: 'u', access: 'read', value: 3 },
        Status: { type: 's', access: 'read', value: 'normal' },
      },
      methods: {
        GetLayout: {
          in: { parent: 'i', depth: 'i', names: 'as' },
          out: { revision: 'u', layout: '(ia{sv}av)' },
          handler: ({ parent, depth }) => ({
            revision: this.#revision,
            layout: layoutOf(parent, depth),
          }),
        },
        GetGroupProperties: {
          in: { ids: 'ai', names: 'as' },
          out: { properties: 'a(ia{sv})' },
          // An empty list of ids asks for all entries, the root included.
          handler: ({ ids }: { ids: number[] }) =>
            (ids.length > 0 ? ids : [...this.#items.keys()]).map((id) => [id, propertiesOf(id)]),
        },
        Event: {
          in: { id: 'i', name: 's', data: 'v', time: 'u' },
          handler: ({ id, name }) => handleEvent(id, name),
        },
        EventGroup: {
          in: { events: 'a(isvu)' },
          out: { unknownIds: 'ai' },
          handler: ({ events }: { events: [id: number, name: string][] }) => {
            for (const [id, name] of events) handleEvent(id, name);
            return [];
          },
        },
        AboutToShow: { in: { id: 'i' }, out: { hasChanged: 'b' }, handler: () => false },
        AboutToShowGroup: {
          in: { ids: 'ai' },
          out: { changedIds: 'ai', unknownIds: 'ai' },
          handler: () => ({ changedIds: [], unknownIds: [] }),
        },
      },
      signals: { LayoutUpdated: { args: { revision: 'u', parent: 'i' } } },
    });
    return this.#published;
  }
}
