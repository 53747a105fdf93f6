/*
 * Tests the storage layers against the browser's own local storage, from single items up to the
 * store of marks. Many tests write through one layer and read through another, or look at the raw
 * item, so that a value merely held in memory can't pass for a stored one. Each test starts with
 * an empty storage, and stores read asynchronously from their creation on, so the tests wait for a
 * visible effect before they go on.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  createAsyncUserIsolatedStorage,
  createUserIsolatedAsyncCacheObject,
  createUserIsolatedStorage,
  getItem,
  getUserIsolatedLocalStateStore,
  type LocalStateStore,
  prefixKey,
  setItem,
} from './index.ts';

const appId = 'webmail';
const ann = { appId, getUserId: async () => ok('ann@firm.example') };
/**
 * The key under which the mark store keeps Ann's marks, so that tests can prepare and inspect the
 * item without the store.
 */
const marksOfAnn = prefixKey({ appId, userId: 'ann@firm.example', key: 'localState' });
const isText = (item: unknown): item is string => typeof item === 'string';

beforeEach(() => {
  localStorage.clear();
});

afterEach(() => {
  // Without this the throwing `localStorage` getter of one test would still be in place when the
  // next one clears the storage.
  vi.restoreAllMocks();
});

/** Waits until a store has read what is stored. */
async function untilRead(store: LocalStateStore): Promise<LocalStateStore> {
  // An unset mark reads as undefined before the stored marks arrive and as false afterwards. This
  // only works while nothing has been set, since `set` also makes unset marks read as false.
  await vi.waitFor(() => expect(store.get('')).toBe(false));
  return store;
}

describe('user-isolated storage', () => {
  it('keeps items of users and areas apart', () => {
    // Joined by colons as user, area and key, the first two owners would both end up at `a:b:c:c`.
    const owners = [
      { userId: 'a', appId: 'b:c' },
      { userId: 'a:b', appId: 'c' },
      { userId: 'a', appId: 'b' },
    ];
    // All items are written before the first one is read, so a shared key would show as an
    // overwritten number.
    for (const [index, owner] of owners.entries()) {
      createUserIsolatedStorage(owner).setItem('c', index);
    }
    const storages = owners.map(createUserIsolatedStorage);
    expect(storages.map((storage) => storage.getItem('c').value)).toEqual([0, 1, 2]);
    storages[0]?.removeItem('c');
    expect(storages.map((storage) => storage.getItem('c').value)).toEqual([undefined, 1, 2]);
  });

  it('looks the user up until that succeeds', async () => {
    const failure = err({ code: 'FAILED', reason: 'It failed.' });
    const getUserId = vi.fn(async (): Promise<EitherResult<string>> => ok('ann'));
    // Only the first look-up fails; later ones fall back to the implementation above.
    getUserId.mockResolvedValueOnce(failure);
    const storage = createAsyncUserIsolatedStorage({ getUserId, appId });
    expect((await storage.setItem('a', [null])).value).toEqual(failure.value);
    expect((await storage.setItem('a', [null])).isOk()).toBe(true);
    expect((await storage.getItem('a')).value).toEqual([null]);
    expect((await storage.removeItem('a')).isOk()).toBe(true);
    expect((await storage.getItem('a')).value).toBeUndefined();
    // Five operations need two look-ups: the failed one, and the successful one that the last four
    // share.
    expect(getUserId).toHaveBeenCalledTimes(2);
  });

  it('checks the type of what it reads', async () => {
    const text = createUserIsolatedAsyncCacheObject({ ...ann, key: 'a', typeCheck: isText });
    expect((await text.getValue()).value).toBeUndefined();
    await text.setValue('b');
    expect((await text.getValue()).value).toBe('b');
    // A stored null is not the same as no item: it reaches the type check and fails there, as the
    // number does.
    for (const item of [1, null]) {
      createUserIsolatedStorage({ userId: 'ann@firm.example', appId }).setItem('a', item);
      expect((await text.getValue()).value).toEqual({
        code: GlobalErrCode.STORAGE_DATA_TYPE_NOT_MATCH,
        reason: 'cached data type not match. key: a',
      });
    }
  });

  // `JSON.stringify` returns undefined for each of these instead of throwing, so `setItem` has to
  // notice that itself.
  it.each([undefined, () => 1, Symbol('mark'), { toJSON: () => undefined }])(
    'keeps the old item when there is nothing to store (%#)',
    (nothing) => {
      setItem('a', 'old');
      // @ts-expect-error The types refuse it too, where they see it.
      expect(setItem('a', nothing).value).toMatchObject({
        code: GlobalErrCode.LOCAL_STORAGE_DATA_UPDATE_ERROR,
      });
      expect(getItem('a').value).toBe('old');
    },
  );

  it('returns what the browser refuses', () => {
    // Written directly, because `setItem` stores only valid JSON.
    localStorage.setItem('a', '{');
    expect(getItem('a').value).toMatchObject({
      code: GlobalErrCode.LOCAL_STORAGE_DATA_PARSE_ERROR,
      reason: 'cached data parse error',
    });
    // Six million characters exceed the usual quota of an origin. The reason holds the error's
    // name here because updating puts the whole cause into the text, while reading uses just its
    // message.
    expect(setItem('a', 'x'.repeat(6_000_000)).value).toMatchObject({
      code: GlobalErrCode.LOCAL_STORAGE_DATA_UPDATE_ERROR,
      reason: expect.stringMatching(/^Update storage Error\. QuotaExceededError/),
    });
    // The getter itself throws, as in browsers that block storage, so even touching `localStorage`
    // has to happen inside the `try`.
    vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
      throw new DOMException('Access is denied.', 'SecurityError');
    });
    expect(getItem('a').value).toMatchObject({
      code: GlobalErrCode.LOCAL_STORAGE_DATA_READ_ERROR,
      reason: 'Read storage Error. Access is denied.',
    });
  });
});

describe('local state store', () => {
  it('keeps marks over a reload of the page, and from other users', async () => {
    const frame = document.createElement('iframe');
    // A `srcdoc` frame has the origin of its parent and thus the same local storage, but its own
    // page life, which can be reloaded without ending the test.
    frame.srcdoc = `<script type="module">
      import { getUserIsolatedLocalStateStore } from '${new URL('./index.ts', import.meta.url)}';
      import { ok } from '${new URL('../../../../corvane-err-utils/src/index.ts', import.meta.url)}';
      const getUserId = async () => ok('ann@firm.example');
      window.marks = getUserIsolatedLocalStateStore({ appId: '${appId}', getUserId });
    </script>`;
    document.body.append(frame);
    // The store is fetched anew at every call, since a reload replaces the page's globals.
    const pageStore = () =>
      vi.waitFor(async () => {
        const page: (Window & { marks?: LocalStateStore }) | null = frame.contentWindow;
        if (!page?.marks) throw new Error('The page has not loaded');
        return untilRead(page.marks);
      });

    const before = await pageStore();
    before.set('guide', true);
    // `set` doesn't wait for its write, so the reload must not begin before the item is there.
    await vi.waitFor(() => expect(localStorage.getItem(marksOfAnn)).toBe('{"guide":true}'));
    frame.contentWindow?.location.reload();
    // `reload` returns at once and the old page may still answer for a while; a different store
    // object proves that the new one is running.
    await vi.waitFor(async () => expect(await pageStore()).not.toBe(before));
    expect((await pageStore()).get('guide')).toBe(true);
    frame.remove();

    const bob = getUserIsolatedLocalStateStore({ appId, getUserId: async () => ok('bob') });
    expect((await untilRead(bob)).get('guide')).toBe(false);
  });

  it('merges marks that were set before the stored ones arrived', async () => {
    setItem(marksOfAnn, { old: true, changed: false });
    const store = getUserIsolatedLocalStateStore(ann);
    const listener = vi.fn();
    expect(store.get('old')).toBeUndefined();
    // Set before the listener subscribes and before the read ends, so this value must win over the
    // stored false.
    store.set('changed', true);
    store.subscribe(listener);
    // Unsubscribed at once: a later call of this listener would fail the test.
    store.subscribe(vi.fn(() => expect.unreachable()))();
    await vi.waitFor(() => expect(getItem(marksOfAnn).value).toEqual({ old: true, changed: true }));
    // Only `old` is announced by the merge, because `changed` already had its final value.
    expect(listener.mock.calls).toEqual([['old']]);
    expect([store.get('old'), store.get('changed')]).toEqual([true, true]);
  });

  it('leaves alone what it cannot read', async () => {
    // A string is no valid mark, so the type check rejects the whole item.
    setItem(marksOfAnn, { old: 'yes' });
    const store = getUserIsolatedLocalStateStore(ann);
    store.set('new', true);
    // Lets the failed read finish, so that the next mark is set after it; the second wait gives an
    // unwanted write time to show.
    await new Promise((resolve) => setTimeout(resolve));
    store.set('newer', true);
    await new Promise((resolve) => setTimeout(resolve));
    // Both new marks live in memory, and `old` reads as false rather than undefined because marks
    // exist by now.
    expect([store.get('new'), store.get('old')]).toEqual([true, false]);
    expect(getItem(marksOfAnn).value).toEqual({ old: 'yes' });
  });
});
