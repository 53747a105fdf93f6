import { unwrap } from 'corvane-testing/node';
import { afterEach, expect, it, vi } from 'vitest';
import { getUserTimeZone } from '../../../utils/userTimeZone.ts';
import { inbox, loaded, newestDate, startInbox, subjects } from '../testing/startInbox.ts';
import {
  canMatchNewMailLocally,
  convertNavItemToQueryParams,
  convertQueryParamsToKQL,
  encodeMailListQueryParams,
  isMailListSearchMode,
  type MailListQueryParams,
} from './index.ts';

afterEach(() => {
  vi.useRealTimers();
});

it.each<[MailListQueryParams, boolean, boolean]>([
  [{}, true, false],
  [{ folderId: '2', forceUseSearch: false, tagId: undefined }, false, true],
  [{ folderId: '2', forceUseSearch: true }, true, false],
  [{ folderId: '2', hasRead: false }, true, true],
  [{ folderId: '2', hasRead: true }, true, false],
  [{ folderId: '2', hasAttachment: false }, true, false],
  [{ hasRead: false }, true, false],
  [convertNavItemToQueryParams({ type: 'flag', id: '1' }), false, false],
  [convertNavItemToQueryParams({ type: 'sysSearch', id: '0' }), true, true],
])('%j: search %s, new mail matched locally %s', (params, isSearch, matchesLocally) => {
  expect([isMailListSearchMode(params), canMatchNewMailLocally(params)]).toEqual([
    isSearch,
    matchesLocally,
  ]);
});

it('starts a relative range at midnight in the user’s zone, across a clock change', () => {
  vi.useFakeTimers({ now: Date.parse('2024-03-31T21:30:00Z') });
  const berlin = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
  const { startTime } = unwrap(encodeMailListQueryParams({ dateRange: '7D' }, () => berlin));
  expect(startTime).toBe(Date.parse('2024-03-24T00:00:00+01:00'));
});

it('counts days in the zone that the user has chosen last', async () => {
  const t = await startInbox(2, (index) => ({
    date: Date.parse(index === 0 ? '2024-03-05T09:00:00Z' : '2024-03-05T07:00:00Z'),
  }));
  unwrap(
    await t.sdk.globalConfigSDK.updateUserSettingAsync({ timeZoneIdV2: 'America/Los_Angeles' }),
  );
  const monday = { y: 2024, m: 3, d: 4 };
  const params = { ...inbox, dateRange: { start: monday, end: monday } };
  const list = await loaded(t.mailSDK.getMailListRMV2(params, 10, 'from'));
  expect(subjects(list.value.pages.flat())).toEqual(['Mail 1']);
});

it('finds the same mails through the web-mail query and through the query language', async () => {
  const bob = { name: 'Bob Stone', email: 'bob@quarry.example' };
  const mails = [
    { subject: 'A "quoted" \\ 100%' },
    { subject: 'B', from: bob, body: 'pilot boat' },
    { subject: 'C', fileNames: ['pilot.pdf'], folderId: '3' },
    { subject: 'D', date: newestDate - 10 * 86_400_000 },
  ];
  const t = await startInbox(mails.length, (index) => mails[index] ?? {});
  const cases: [MailListQueryParams, string][] = [
    [{}, 'ABCD'],
    [{ ...inbox, keywordParams: { keyword: '"quoted" \\ 100%' } }, 'A'],
    [{ keywordParams: { keyword: 'pilot' } }, 'BC'],
    [{ keywordParams: { keyword: 'pilot', searchFieldList: ['MailAttachment'] } }, 'C'],
    [{ keywordParams: { keyword: 'stone' } }, 'B'],
    [{ keywordParams: { keyword: 'stone', searchFieldList: ['Subject'] } }, ''],
    [{ hasRead: false, onlyEffectiveFolder: true }, 'ABD'],
    [{ fromEmailAddrList: [bob.email], toEmailAddrList: [t.email] }, 'B'],
    [{ chatEmailAddrList: [bob.email] }, 'B'],
    [{ addressTerms: { fromStrings: ['quarry', 'nobody'] } }, 'B'],
    [{ hasAttachment: true }, 'C'],
    [{ dateRange: { start: { y: 2024, m: 2, d: 20 }, end: { y: 2024, m: 2, d: 29 } } }, 'D'],
  ];
  const initials = (rows: readonly { subject?: string }[]) =>
    subjects(rows)
      .map((subject) => subject?.[0])
      .join('');

  for (const [params, expected] of cases) {
    const list = await loaded(t.mailSDK.getMailListRMV2(params, 10, 'from'));
    const query = unwrap(convertQueryParamsToKQL(params, getUserTimeZone(t.deps)));
    const sortProperties = [{ field: 'date', isDescending: true }];
    const found = await loaded(
      t.mailSDK.getQueryMailListRM({ query, pageSize: 10, sortProperties }),
    );
    expect([list.value.loadingMoreError, found.value.loadingMoreError]).toEqual([
      undefined,
      undefined,
    ]);
    expect(
      [initials(list.value.pages.flat()), initials(found.value.mailList)],
      JSON.stringify(params),
    ).toEqual([expected, expected]);
  }
});
