/*
 * Runs real tab controllers over an in-memory history and checks URL, history length, open keys
 * and focus after each step. `start` builds a fresh controller, whose constructor registers it
 * with the shared `list`, `note` and `previewTabConfig` objects. Opening a tab through one of
 * those therefore reaches the controller started last, while the helpers returned by `start` stay
 * bound to their own. A restart is played by calling `start` again with the previous URL or
 * snapshot.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import {
  createMemoryHistory,
  createQueryStateRoute,
  createTabResolutionContext,
  mergeTabConfig,
  prependLocationWithModuleType,
  previewTabConfig,
  readAccountPath,
  readTabSnapshot,
  removePrependedModuleTypeOfLocation,
  TabConfig,
  TabController,
  type TabSnapshot,
  toTabLocation,
  writeAccountPath,
} from './index.ts';

/**
 * With `canClose` undefined the controller's default decides: closable when opened by URL or
 * `openTab`, not closable when read from a snapshot.
 */
const list = new TabConfig('list', { ...createQueryStateRoute(['folder']), canClose: undefined });
const note = new TabConfig<{ id: string }>('note', {
  serialize: ({ id }) => writeAccountPath(undefined, id),
  resolveProps({ pathname }) {
    // A path without segments gives the id '' rather than failing; only `broken` throws, to stand
    // for a location that can't be resolved.
    const [id = ''] = readAccountPath(pathname).segments;
    if (id === 'broken') throw new Error('unreadable');
    return { id };
  },
  generateKey: ({ id }) => id,
  canClose: true,
  // `scratch` opens like any other note but is left out of snapshots and isn't reopened by Back.
  canRestore: ({ id }) => id !== 'scratch',
});

function start(url = '/', restoreFromSnapshot?: TabSnapshot) {
  const history = createMemoryHistory(url);
  const tabs = new TabController(
    history,
    { tabConfigs: [list, note, previewTabConfig], restoreFromSnapshot },
    createTabResolutionContext(() => expect.unreachable()),
  );
  return {
    tabs,
    history,
    getUrl: () => history.location.pathname + history.location.search,
    getKeys: () => tabs.tabInfos.map(({ key }) => key),
  };
}

/**
 * Goes through `note`, so the tab lands in the controller started last.
 */
function showNote(id: string) {
  const tab = note.openTab({ props: { id } });
  tab.focus();
  return tab;
}

afterEach(() => vi.restoreAllMocks());

describe('the history', () => {
  it('names the focused tab, with one entry per navigation', () => {
    const { tabs, history, getUrl } = start('/list');
    const background = note.openTab({ props: { id: 'a' } });
    // Opening in the background writes nothing, so the URL and the single entry stay.
    expect([getUrl(), history.length]).toEqual(['/list', 1]);

    tabs.pushState('list:main', { folder: 'sent' });
    tabs.replaceState('list:main', { folder: 'spam' });
    expect([getUrl(), history.length]).toEqual(['/list?folder=spam', 2]);

    background.focus();
    // The second focus finds the entry already naming this tab and location, so the length ends at
    // 3, not 4.
    background.focus();
    // The list is in the background here: its state becomes `drafts`, but the URL keeps naming the
    // note.
    tabs.pushState('list:main', { folder: 'drafts' });
    expect([getUrl(), history.length]).toEqual(['/note/a', 3]);

    // The entry behind holds `folder=spam`, which replaces the `drafts` set since. Following an
    // entry of an open tab writes nothing, so the length stays 3.
    history.go(-1);
    expect(tabs.focusedTabKey).toBe('list:main');
    expect(tabs.tabInfos[0]?.state).toEqual({ folder: 'spam' });
    expect(history.length).toBe(3);
  });

  // The ids hold characters that have a meaning in URLs. `a%2540b` would come back as `a%40b` if
  // it were decoded once too often.
  it.each(['a%b@x.com', 'a%2540b', '日本/語 ?#'])('carries the id %s through a restart', (id) => {
    const { history, getUrl } = start('/list');
    showNote(id).focus();
    expect(history.length).toBe(2);
    expect(start(getUrl()).tabs.tabInfos[0]?.props).toEqual({ id });
  });

  it('reopens a closed tab on Back only if that tab is restorable', () => {
    const { tabs, history, getKeys, getUrl } = start('/list');
    // Closing the focused note pushes another `/list` entry, so one step back lands on the closed
    // note's entry. It can't be restored, and the entry is rewritten to `/list`.
    tabs.remove(showNote('scratch').key);
    history.go(-1);
    expect([getKeys(), getUrl()]).toEqual([['list:main'], '/list']);

    tabs.remove(showNote('a').key);
    history.go(-1);
    expect(tabs.focusedTabKey).toBe('note:a');
  });
});

it('keeps an open tab as it is when it is opened again, and others when it changes', () => {
  const { tabs } = start('/list?folder=sent');
  showNote('a');
  const [first, second] = tabs.tabInfos;
  // The list is already open with `sent`, so `spam` is ignored and even the object's identity is
  // kept.
  list.openTab({ initialState: { folder: 'spam' } });
  expect(tabs.tabInfos[0]).toBe(first);

  // `key` can't be changed through `update`; the other fields are merged, and the second tab stays
  // the same object.
  tabs.update('list:main', { key: 'other', closable: false });
  expect(tabs.tabInfos[0]).toMatchObject({ key: 'list:main', closable: false });
  expect(tabs.tabInfos[1]).toBe(second);
});

it('returns the focus to the tab that had it before, and ignores unknown keys', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { tabs, history } = start('/list');
  const [a, b, c] = [showNote('a'), showNote('b'), showNote('c')];
  // Focusing `a` again puts it above `b`, so closing `c` returns to `a` although `b` was opened
  // later.
  a.focus();
  c.focus();
  tabs.remove(c.key);
  expect(tabs.focusedTabKey).toBe(a.key);

  const { length } = history;
  // `b` is in the background, so closing it leaves the URL and the history length alone.
  tabs.remove(b.key);
  tabs.focus('gone');
  expect(tabs.pushState('gone', {}).value).toMatchObject({ code: 'TAB_TARGET_TAB_NOT_FOUND' });
  expect([tabs.focusedTabKey, history.length]).toEqual([a.key, length]);
});

it('lets a view keep its tab and close it later', () => {
  const { tabs, getKeys } = start('/list');
  const { key } = showNote('a');
  const decide = vi.fn();
  const laterListener = vi.fn();
  // The first listener objects and the second only watches, which shows that an objection doesn't
  // stop the remaining listeners from being told.
  tabs.addRemoveListener(key, ({ tryPrevent }) => tryPrevent(decide));
  tabs.addRemoveListener(key, laterListener);

  // Asking runs the remove listeners but drops their `decide` callbacks, so no user would be
  // prompted.
  expect(tabs.canRemoveAllTabsImmediately()).toBe(false);
  expect(decide).not.toHaveBeenCalled();
  tabs.remove(key);
  expect(getKeys()).toContain(key);
  expect(laterListener.mock.lastCall?.[0].isPrevented).toBe(true);

  // Forcing skips the listeners, which is why `decide` has still been called only once afterwards.
  decide.mock.lastCall?.[0].forceRemove();
  expect(getKeys()).toEqual(['list:main']);
  expect(decide).toHaveBeenCalledOnce();
});

describe('restoring', () => {
  it('brings back the restorable tabs in order, with their state and focus', () => {
    const before = start('/list?folder=sent');
    const a = showNote('a');
    showNote('scratch');
    showNote('b');
    a.focus();

    const { tabs, getKeys, getUrl, history } = start('/', before.tabs.snapshot());
    // `scratch` is gone, and the order is that of opening, not of focusing.
    expect(getKeys()).toEqual(['list:main', 'note:a', 'note:b']);
    expect(tabs.tabInfos[0]).toMatchObject({ state: { folder: 'sent' }, closable: false });
    expect([getUrl(), history.length]).toEqual(['/note/a', 1]);
    // The URL outranks the snapshot: the stored focus was on `a`, but the page was entered at
    // `/note/b`.
    expect(start('/note/b', before.tabs.snapshot()).tabs.focusedTabKey).toBe('note:b');
  });

  it('drops every damaged entry and URL and keeps the rest', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const entry = (moduleType: string, path: string) => ({
      moduleType,
      location: toTabLocation(path),
    });
    // The unusable entries must vanish one by one without taking the rest along, and the repeated
    // `a` must give one tab. `%E0%A4%A` is no valid percent encoding, yet it is kept as a literal
    // id.
    const tabInfos = [
      null,
      { moduleType: 'note', location: { pathname: 7 } },
      entry('constructor', ''),
      entry('note', 'broken'),
      entry('note', '%E0%A4%A'),
      entry('note', 'a'),
      entry('note', 'a'),
    ];
    const read = (text: string) =>
      readTabSnapshot({ getItem: () => text, setItem: vi.fn() }, 'tabs');

    const { getKeys, getUrl } = start(
      '/note/broken',
      read(JSON.stringify({ version: 1, tabInfos })),
    );
    // The URL `/note/broken` gives no tab and no entry is marked as focused, so the first restored
    // tab gets the focus and its `%` signs are encoded as `%25`.
    expect(getKeys()).toEqual(['note:%E0%A4%A', 'note:a']);
    expect(getUrl()).toBe('/note/%25E0%25A4%25A');
    expect(['{', 'null', '{"version":1}'].map(read)).toEqual([undefined, undefined, undefined]);
  });
});

it('gives each attachment of each account one preview tab, whose URL names both', () => {
  const { getKeys, getUrl } = start('/list');
  const attachmentSourceInfo = { type: 'mail', mailId: '2_0:&ü', attachmentId: '1' } as const;
  // Two accounts and one repetition give two previews; with the list that makes three tabs.
  for (const accountId of ['ann@x.com', 'bob@x.com', 'bob@x.com']) {
    previewTabConfig.openTab({ props: { accountId, attachmentSourceInfo } }).focus();
  }
  expect(getKeys()).toHaveLength(3);

  const getProps = (url: string) => start(url).tabs.tabInfos[0]?.props;
  expect(getProps(getUrl())).toEqual({ accountId: 'bob@x.com', attachmentSourceInfo });
  // A missing, an undecodable and an incomplete attachment segment still open a tab, whose props
  // carry the error code for the view to show.
  expect(
    ['', '/!', `/${btoa('type=mail&mailId=1')}`].map((path) =>
      getProps(`/attachment-preview${path}`),
    ),
  ).toMatchObject(
    [
      'PREVIEW_MATCH_PATH_FAILED',
      'PREVIEW_DECODE_ATTACHMENT_INFO_FAILED',
      'PREVIEW_DECODE_ATTACHMENT_INFO_FAILED',
    ].map((errorCode) => ({ attachmentSourceInfo: { type: 'not-found', errorCode } })),
  );
});

it('adds and removes the module type of a path', () => {
  const add = (pathname: string) => prependLocationWithModuleType({ pathname }, 'mail').pathname;
  const remove = (pathname: string) =>
    removePrependedModuleTypeOfLocation({ pathname }, 'mail').pathname;
  // Leading slashes collapse into one, and an empty path gets no trailing slash.
  expect(['', '//a'].map(add)).toEqual(['/mail', '/mail/a']);
  // `/mail-audit/a` merely starts with the same letters, so its first segment must stay whole.
  expect(['/mail', '/mail/a', '/mail-audit/a'].map(remove)).toEqual(['', '/a', 'mail-audit/a']);
});

it('uses the first of two configurations of one module type', () => {
  const logError = vi.spyOn(console, 'error').mockReturnValue();
  expect(mergeTabConfig([list, new TabConfig('list', note.config)]).get('list')).toBe(list.config);
  expect(logError).toHaveBeenCalledOnce();
});
