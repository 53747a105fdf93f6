import type { BaseObject, Mixin } from '../class/BaseObject.ts';
import { createMixin } from '../class/Mixin.ts';
import { Deferred, type RejectReason } from '../deferred/Deferred.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';

/** Steps can return a value, or a deferred of it. */
export type Eventually<Value> = Value | PromiseLike<Value>;

/**
 * A number is a position, a string the primary value of an item, and anything else the item itself.
 */
export type ItemAddress<Item> = number | string | Item;

/**
 * `Item` is what the list holds. `Input` is what is added to it: the same, unless the class turns
 * each input into something else.
 */
export interface ArrayStoreMembers<Item extends object = object, Input extends object = Item> {
  /** The field that identifies an item. */
  cfg_primary_key?: string | null;
  /** The most items that can be added; no limit by default. */
  cfg_count_limit?: number | null;
  /** Refuses an item by returning a rejected deferred. */
  cfg_allow_create_func?: ((item: Input) => unknown) | null;

  createItem(item: Input | null | undefined, position?: number): Deferred<Item>;
  appendItem(item: Input | null | undefined, position?: number): Deferred<Item>;
  prependItem(item: Input | null | undefined): Deferred<Item>;
  /** Refused items are left out; `CreateItemError` reports them. */
  appendItems(items: Input | readonly Input[], position?: number): Deferred<Item[]>;
  prependItems(items: Input | readonly Input[]): Deferred<Item[]>;
  /** Without a position, to the end. */
  moveItem(address: ItemAddress<Item>, position?: number): Deferred<unknown>;
  removeItem(address: ItemAddress<Item>): Deferred<unknown>;
  /** Resolves when all removals have started. */
  removeItems(primaryValues: readonly (string | number)[]): Deferred;
  /** Replaces the item with the same primary value. */
  updateItem(item: Item): Deferred<Item>;
  clearItems(): Deferred;
  replaceItems(items: readonly Input[]): Deferred;
  /** A string is a primary value, and anything else the item itself; -1 when there is none. */
  findItemIndex(address: string | Item | null | undefined): number;
  getItem(address: number | string | null | undefined): Item | undefined;
  /** The list itself, which callers must not change. */
  getItems(): Item[];
  getSize(): number;

  // Called after the list has changed. What they return goes into the event and the result.

  _createItem(item: Input, position?: number): Eventually<Item | undefined>;
  _createItems(items: Input[], position?: number): Eventually<(Item | undefined)[]>;
  _moveItem(item: Item, position?: number): unknown;
  _removeItem(item: Item): unknown;
  _updateItem(item: Item, replaced: Item): unknown;
  _clearItems(): unknown;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    CreateItem: { item: unknown };
    CreateItemError: unknown;
    MoveItem: { item: unknown };
    RemoveItem: { item: unknown };
    UpdateItem: unknown;
    ClearItems: undefined;
    ReplaceItems: readonly object[];
  }
}

type Store = ArrayStoreMembers & EventTargetMembers & BaseObject;

const itemsByStore = new WeakMap<object, object[]>();

/** An ordered list whose items have unique primary values. */
export const ArrayStoreBase = createMixin<ArrayStoreMembers, EventTargetMembers>({
  mixinName: 'ArrayStoreBase',

  initialize() {
    itemsByStore.set(this, []);
  },

  dispose() {
    itemsByStore.delete(this);
  },

  members: {
    createItem(item, position) {
      return addItem(this, item, position).then((added) =>
        undoOnFailure(this, [added], () => this._createItem(added, position)).then((created) => {
          this.fire('CreateItem', { item: created });
          return created as object;
        }),
      );
    },

    appendItem(item, position) {
      return this.createItem(item, position);
    },

    prependItem(item) {
      return this.createItem(item, 0);
    },

    appendItems(items, position) {
      const given = [items].flat();
      const hasPosition = isNumber(position);
      // At one position, the last one goes in first.
      const ordered = hasPosition ? given.toReversed() : given;
      const accepted: object[] = [];
      let adding = Deferred.createResolvedDeferred();
      for (const item of ordered) {
        const add = () =>
          addItem(this, item, position).then(
            (added) => void accepted.push(added),
            () => undefined,
          );
        adding = adding.then(add);
      }
      return adding
        .then(() => {
          if (hasPosition) accepted.reverse();
          return undoOnFailure(this, accepted, () => this._createItems(accepted, position));
        })
        .then((created) => {
          for (const item of created) this.fire('CreateItem', { item });
          return created as object[];
        });
    },

    prependItems(items) {
      return this.appendItems(items, 0);
    },

    moveItem(address, position) {
      const items = this.getItems();
      const [item] = takeOut(this, address);
      if (!item) return Deferred.createRejectedDeferred();
      items.splice(isNumber(position) ? position : items.length, 0, item);
      return Deferred.createResolvedDeferred()
        .then(() => this._moveItem(item, position))
        .then((moved) => {
          this.fire('MoveItem', { item: moved });
          return moved;
        });
    },

    removeItem(address) {
      const [item] = takeOut(this, address);
      if (!item) return Deferred.createRejectedDeferred();
      return Deferred.createResolvedDeferred()
        .then(() => this._removeItem(item))
        .then((removed) => {
          this.fire('RemoveItem', { item: removed });
          return removed;
        });
    },

    removeItems(primaryValues) {
      const removed = new Set(primaryValues.map(String));
      const matches = this.getItems().filter((item) =>
        removed.has(String(getPrimaryValue(this, item))),
      );
      if (matches.length === 0) return Deferred.createRejectedDeferred();
      for (const item of matches) this.removeItem(item);
      return Deferred.createResolvedDeferred();
    },

    updateItem(item) {
      const index = item ? indexOfPrimaryValue(this, getPrimaryValue(this, item)) : -1;
      const [replaced] = index < 0 ? [] : this.getItems().splice(index, 1, item);
      if (!replaced) return Deferred.createRejectedDeferred();
      return Deferred.createResolvedDeferred()
        .then(() => this._updateItem(item, replaced))
        .then((updated) => {
          this.fire('UpdateItem', updated);
          return item;
        });
    },

    clearItems() {
      return Deferred.createResolvedDeferred()
        .then(() => this._clearItems())
        .then(() => {
          this.getItems().length = 0;
          this.fire('ClearItems');
        });
    },

    replaceItems(items) {
      // They may come from this very list.
      const given = [...items];
      return this.clearItems()
        .then(() => this.appendItems(given))
        .then(() => void this.fire('ReplaceItems', items));
    },

    findItemIndex(address) {
      if (typeof address === 'string') return indexOfPrimaryValue(this, address);
      return address ? this.getItems().indexOf(address) : -1;
    },

    getItem(address) {
      if (isNumber(address)) return this.getItems()[address];
      return typeof address === 'string' ? this.getItems()[this.findItemIndex(address)] : undefined;
    },

    getItems() {
      return itemsByStore.get(this) ?? [];
    },

    getSize() {
      return this.getItems().length;
    },

    _createItem: () => undefined,

    _createItems(items, position) {
      return Deferred.all(items.map((item) => this._createItem(item, position)));
    },

    _moveItem: () => undefined,
    _removeItem: () => undefined,
    _updateItem: () => undefined,
    _clearItems: () => undefined,
  },
});

/** `ArrayStoreBase` for items of a certain type. */
export function arrayStoreOf<Item extends object, Input extends object = Item>() {
  return ArrayStoreBase as unknown as Mixin<ArrayStoreMembers<Item, Input>, EventTargetMembers>;
}

/** Checks and inserts the item. Resolves with it. */
function addItem(
  store: Store,
  item: object | null | undefined,
  position: number | undefined,
): Deferred<object> {
  const refuse = (reason: unknown) => {
    store.fire('CreateItemError', reason);
    return Deferred.createRejectedDeferred(reason);
  };
  const insert = (): Deferred<object> => {
    const reason = findObstacle(store, item);
    if (!item || reason) return refuse({ reason });
    const items = store.getItems();
    items.splice(isNumber(position) ? position : items.length, 0, item);
    return Deferred.createResolvedDeferred(item);
  };
  const reason = findObstacle(store, item);
  if (!item || reason) return refuse({ reason });
  const { cfg_allow_create_func: allowCreate } = store;
  if (!allowCreate) return insert();
  // While it waits, others may have taken the name or the last place: `insert` checks again.
  return Deferred.createResolvedDeferred()
    .then(() => allowCreate.call(store, item))
    .then(insert, refuse);
}

function findObstacle(
  store: Store,
  item: object | null | undefined,
): RejectReason['reason'] | undefined {
  if (!item) return 'EMPTY_REJECT';
  const { cfg_count_limit: limit } = store;
  if (limit && store.getSize() >= limit) return 'COUNT_LIMIT_REJECT';
  const primaryValue = getPrimaryValue(store, item);
  if (isEmpty(primaryValue)) return 'EMPTY_REJECT';
  return indexOfPrimaryValue(store, primaryValue) >= 0 ? 'PK_EXIST_REJECT' : undefined;
}

/** An item that can't be created must not keep its name taken. */
function undoOnFailure<Result>(
  store: Store,
  added: object[],
  create: () => Eventually<Result>,
): Deferred<Result> {
  return Deferred.createResolvedDeferred()
    .then(create)
    .then(null, (error) => {
      for (const item of added) takeOut(store, item);
      return Deferred.createRejectedDeferred(error);
    });
}

function takeOut(store: Store, address: ItemAddress<object>): object[] {
  const index = isNumber(address) ? address : store.findItemIndex(address as string | object);
  return index < 0 ? [] : store.getItems().splice(index, 1);
}

function indexOfPrimaryValue(store: Store, primaryValue: unknown): number {
  if (isEmpty(primaryValue)) return -1;
  // A number and its decimal text are equal.
  return store
    .getItems()
    .findIndex((item) => String(getPrimaryValue(store, item)) === String(primaryValue));
}

function getPrimaryValue(store: Store, item: object): unknown {
  return (item as Record<string, unknown>)[store.cfg_primary_key ?? ''];
}

function isEmpty(primaryValue: unknown): boolean {
  return primaryValue === undefined || primaryValue === null || primaryValue === '';
}

function isNumber(value: unknown): value is number {
  return typeof value === 'number' && !Number.isNaN(value);
}
