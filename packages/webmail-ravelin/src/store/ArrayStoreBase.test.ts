/*
 * Exercises the array store through a small class that can be told to fail for one id.
 * `createStore` fills a store and records its later events, so each test can compare the order of
 * the items with what was fired. Results are read without awaiting, which relies on deferreds
 * calling their handlers at once when they are settled.
 */
import { expect, test, vi } from 'vitest';
import { createClass } from '../class/createClass.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { eventTarget } from '../events/eventTarget.ts';
import { type ArrayStoreMembers, arrayStoreOf } from './ArrayStoreBase.ts';

interface Item {
  id?: string | number;
}

class Store extends createClass({ Implements: [eventTarget, arrayStoreOf<Item>()] }) {
  failing = '';

  constructor(config: Partial<ArrayStoreMembers<Item>> = {}) {
    super({ cfg_primary_key: 'id', ...config });
  }

  override _createItem(item: Item) {
    // The empty default switches failing off; otherwise only the item with that id is rejected.
    if (this.failing && item.id === this.failing) return Deferred.createRejectedDeferred('failed');
    return item;
  }
}

function createStore(ids: (string | number)[], config?: Partial<ArrayStoreMembers<Item>>) {
  const store = new Store(config);
  store.appendItems(ids.map((id) => ({ id })));
  // Listening starts after the first items are in, so their `CreateItem` events are not counted.
  const events: unknown[] = [];
  const names = ['CreateItem', 'CreateItemError', 'MoveItem', 'RemoveItem', 'UpdateItem'] as const;
  for (const name of names) store.on(name, (data) => events.push([name, data]));
  return { store, events, ids: () => store.getItems().map(({ id }) => id) };
}

function reasonOf(deferred: Deferred<unknown>): unknown {
  // Remains the answer for a deferred that is resolved or still pending.
  let reason: unknown = 'not rejected';
  deferred.otherwise((error) => {
    reason = error;
  });
  return reason;
}

test('refuses items that are empty, exist already or are too many, with one event each', () => {
  const { store, events } = createStore(['1', 'b'], { cfg_count_limit: 3 });
  for (const [item, reason] of [
    [null, 'EMPTY_REJECT'],
    [{}, 'EMPTY_REJECT'],
    [{ id: 1 }, 'PK_EXIST_REJECT'],
  ] as const) {
    expect(reasonOf(store.createItem(item))).toEqual({ reason });
    expect(events.pop()).toEqual(['CreateItemError', { reason }]);
  }
  // Two items are present and the limit is 3, so one of these three fits. The two refusals are
  // reported before the creation, and the batch still resolves.
  const batch = store.appendItems([{ id: 'c' }, { id: 'd' }, { id: 'e' }]);
  expect(batch.isResolved()).toBe(true);
  expect(events.map((event) => (event as unknown[])[0])).toEqual([
    'CreateItemError',
    'CreateItemError',
    'CreateItem',
  ]);
  expect(store.getSize()).toBe(3);
});

test('keeps the order of a batch at a position, and leaves the given array alone', () => {
  const { store, ids } = createStore(['a', 'b']);
  const added = [{ id: 'x' }, { id: 'y' }];
  store.prependItems(added);
  expect(ids()).toEqual(['x', 'y', 'a', 'b']);
  // Guards against an implementation that reverses the caller's array to insert it at the front.
  expect(added.map(({ id }) => id)).toEqual(['x', 'y']);
});

test('finds, moves, updates and removes by position, primary value and identity', () => {
  const { store, events, ids } = createStore(['0', 'b', 'c']);
  const [first] = store.getItems();
  // A number is a position and a string is a primary value. Both find the same item here, because
  // the item at position 0 has the id '0'.
  expect(store.getItem(0)).toBe(first);
  expect(store.getItem('0')).toBe(first);
  expect(store.findItemIndex('c')).toBe(2);
  // A position past the end means the last place: ['0', 'b', 'c'] becomes ['b', 'c', '0'].
  store.moveItem(0, 10);
  expect(ids()).toEqual(['b', 'c', '0']);
  store.moveItem('c', 0);
  store.updateItem({ id: 'b' });
  expect(ids()).toEqual(['c', 'b', '0']);
  store.removeItem(first as Item);
  expect(ids()).toEqual(['c', 'b']);
  // Two moves, one update and one removal.
  expect(events).toHaveLength(4);
  expect(store.removeItems(['nobody']).isRejected()).toBe(true);
  expect(store.updateItem({ id: 'nobody' }).isRejected()).toBe(true);
  expect(store.removeItem(9).isRejected()).toBe(true);
  // The three rejected calls above fired nothing.
  expect(events).toHaveLength(4);
  expect(store.removeItems(['b', 'c']).isResolved()).toBe(true);
  expect(ids()).toEqual([]);
  store.replaceItems([{ id: 'z' }]);
  // Replacing the items with the store's own list must not lose them.
  store.replaceItems(store.getItems());
  expect(ids()).toEqual(['z']);
  store.dispose();
  expect(store.getSize()).toBe(0);
});

test('an item that can not be created frees its name', () => {
  const { store, events, ids } = createStore(['a']);
  store.failing = 'b';
  expect(reasonOf(store.createItem({ id: 'b' }))).toBe('failed');
  // One failure rejects the whole batch: 'c' could be created, but is not added either.
  expect(store.appendItems([{ id: 'b' }, { id: 'c' }]).isRejected()).toBe(true);
  expect(ids()).toEqual(['a']);
  store.failing = '';
  store.createItem({ id: 'b' });
  // The only event is the final success, so neither failure above fired `CreateItemError`.
  expect(events).toEqual([['CreateItem', { item: { id: 'b' } }]]);
});

test('checks again after waiting for a permission', () => {
  const permission = new Deferred();
  const allow = vi.fn((): unknown => permission);
  const { store, ids } = createStore([], { cfg_allow_create_func: allow });
  // Both calls pass the first check, because the store is still empty while the permission is
  // pending.
  const [first, second] = [store.createItem({ id: 'a' }), store.createItem({ id: 'a' })];
  permission.resolve();
  expect(first.isResolved()).toBe(true);
  // Once permission comes, the first call adds 'a', and the second finds it there when it checks
  // again.
  expect(reasonOf(second)).toEqual({ reason: 'PK_EXIST_REJECT' });
  allow.mockReturnValue(Deferred.createRejectedDeferred('no'));
  // A refused permission passes its own reason on to the caller.
  expect(reasonOf(store.createItem({ id: 'b' }))).toBe('no');
  expect(ids()).toEqual(['a']);
});
