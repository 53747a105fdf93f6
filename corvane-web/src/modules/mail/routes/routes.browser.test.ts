/*
 * Tests the path codecs and tab configurations of the mail routes. Navigation and detail paths
 * have to survive a round trip, and malformed ones have to come back as error results. The tab
 * tests check what is read from a location, when two items share a tab, and how ids are escaped.
 */
import { unwrap } from 'corvane-testing/browser';
import { describe, expect, it } from 'vitest';
import {
  createMemoryHistory,
  createTabResolutionContext,
  TabController,
} from '#web/service/tabs/index.ts';
import {
  decodeDetailIdPath,
  decodePathToNavData,
  encodeDetailIdPath,
  encodeNavDataToPath,
  type MailNavData,
  mailAuditDetailTabConfig,
  mailTabConfig,
  openMailDetailTab,
  standaloneMailTabConfig,
} from './index.ts';

describe('navigation paths', () => {
  // Covers named system items, ids that contain hyphens or slashes, and an imported mailbox.
  it.each<[string, MailNavData]>([
    ['inbox', { type: 'folder', id: '2' }],
    ['folder-a-b/c', { type: 'folder', id: 'a-b/c' }],
    ['followUp', { type: 'flag', id: '1' }],
    ['important', { type: 'tag', id: '11' }],
    ['tag-2', { type: 'tag', id: '2' }],
    ['unread', { type: 'sysSearch', id: '0' }],
    ['pst-7-folder-1-2', { type: 'folder', id: '1-2', mailboxType: 'pst', accountId: '7' }],
  ])('round-trips %s', (path, item) => {
    expect(unwrap(encodeNavDataToPath(item))).toBe(path);
    expect(unwrap(decodePathToNavData(path))).toEqual(item);
  });

  // "folder-" lacks an id, "drawer-1" has an unknown type, and "constructor" would be found if the
  // names were looked up in a plain object.
  it.each(['', 'not_exist', 'folder-', 'drawer-1', 'constructor'])('rejects "%s"', (path) => {
    expect(decodePathToNavData(path).isErr()).toBe(true);
  });
});

describe('detail paths', () => {
  // The first three ids differ by one character in length, which takes the JSON through all three
  // base64 padding cases. In the last, the bytes of the opening quote, "?" and ">" end in the
  // six-bit value 62, a plus sign in plain base64.
  it.each(['a', 'ab', 'abc', '?>?>~ÿ'])('round-trips the id %s in URL-safe characters', (id) => {
    const path = unwrap(encodeDetailIdPath({ id, type: 'mail' }));
    expect(path).toMatch(/^[\w-]+$/);
    expect(unwrap(decodeDetailIdPath(path))).toEqual({ id, type: 'mail' });
  });

  // The first can't be decoded, the second decodes to broken JSON, and the third is valid JSON but
  // holds no object to read fields from.
  it.each([
    ['abcde', 'DECODE_URL_BASE_64_INVALID_CHARACTER'],
    [btoa('{oops'), 'MAIL_GET_DETAIL_INFO_FROM_PATH_ERROR'],
    [btoa('null'), 'MAIL_GET_DETAIL_INFO_FROM_PATH_ERROR'],
  ])('fails for %s', (path, code) => {
    expect(decodeDetailIdPath(path).value).toMatchObject({ code });
  });
});

describe('tab locations', () => {
  const inbox = { navInfo: 'inbox', mailListFilterMode: 'all' };
  const tag = { navInfo: 'tag-5', mailListFilterMode: 'unread' };

  // The first path lacks the filter segment, so account and sorting are dropped too and the
  // default state is returned. In the second, a repeated `sort` is ignored and so is the segment
  // after the detail. The last keeps a percent sign that starts no valid escape.
  it.each([
    ['/@a@b.example/tag-5', '?sort=date', inbox],
    ['/tag-5/unread/x/y', '?sort=a&sort=b', { ...tag, detailInfo: 'x' }],
    [
      '/@a@b.example/tag-5/unread',
      '?sort=date&order=asc',
      { ...tag, accountId: 'a@b.example', sortByValue: 'date', sortOrderValue: 'asc' },
    ],
    ['/folder-a%b/all', '', { ...inbox, navInfo: 'folder-a%b' }],
  ])('reads the mail tab at %s%s', (pathname, search, state) => {
    expect(mailTabConfig.config.deserializeState?.({ pathname, search, hash: '' })).toEqual(state);
  });

  it('keeps a mail that two accounts approve in a tab for each', () => {
    const { generateKey } = mailAuditDetailTabConfig.config;
    const keys = ['a@b.example', 'c@d.example'].map((accountId) =>
      generateKey({ id: '1', accountId }),
    );
    expect(new Set(keys).size).toBe(2);
  });

  it('shows another mail of a conversation in the tab that is already open', () => {
    // An in-memory history leaves the test page's own address alone.
    const history = createMemoryHistory();
    // Created before the loop, because `openMailDetailTab` isn't given a controller, yet its tabs
    // have to land in this one.
    const tabs = new TabController(
      history,
      { tabConfigs: [standaloneMailTabConfig] },
      createTabResolutionContext(() => expect.unreachable()),
    );
    for (const locatedMailId of ['first', 'second']) {
      openMailDetailTab({ type: 'session', sessionId: 'thread', locatedMailId });
    }
    // The second call changes the located mail and the path of the existing tab instead of adding
    // a tab.
    expect(tabs.tabInfos).toHaveLength(1);
    expect(tabs.tabInfos[0]?.props).toMatchObject({ locatedId: 'second' });
    expect(history.location.pathname).toMatch(/thread\/second$/);
  });

  it('keeps percent signs and slashes in ids', () => {
    // The literal "%2F" becomes "%252F" while the real slash becomes "%2F", so the two stay
    // distinct in the path.
    expect(mailAuditDetailTabConfig.config.serialize({ id: 'a%2Fb/c' }, {})).toEqual({
      pathname: 'a%252Fb%2Fc',
    });
  });
});
