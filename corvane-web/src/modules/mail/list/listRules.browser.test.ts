/*
 * Checks the rules behind the mail list that need no rendered tab: date ranges, list mode, sort
 * values, row counts and sizes, scroll offsets, what a click opens, highlighted names and the
 * result of the first load. Most tests are tables of input and expected output, passed straight to
 * one function. Where only some fields matter, toMatchObject leaves the others open.
 */
import { describe, expect, it } from 'vitest';
import { getMailListDateRangeList } from './data/dateRanges.ts';
import { getInitialResult } from './data/useListOperationMonitor.ts';
import { chooseListMode } from './listMode.ts';
import { convertMailListItemCallbackDataToOpenItemParam } from './openItem.ts';
import { parseMailAiTagAbstract } from './rows/AiHoverCard.tsx';
import { getHighlightedName, resolveHighlightSyntheticName } from './rows/rowDisplay.tsx';
import { getMailListRowGeometry } from './rows/rowGeometry.ts';
import { isSortValue, isValidSortByValue } from './sortOptions.ts';
import { countGroupRows } from './view/groupCounts.ts';
import { findStillOffset, layOut } from './view/listLayout.ts';

const error = { code: 'http:500', reason: '' };

describe('date ranges', () => {
  const rangesAt = (time: string, weekStart: number) =>
    getMailListDateRangeList({
      startTimeStamp: Date.parse(time),
      safeTimeZone: { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 },
      weekStart,
      order: 'desc',
      monthRangeCount: 35,
    });

  it.each([
    ['2026-03-01T00:30+01:00', 0],
    ['2026-03-30T12:00+02:00', 1],
    ['2026-10-31T23:30+01:00', 0],
    ['2027-01-01T09:00+01:00', 6],
  ])('leave no gap and no empty range at %s', (time, weekStart) => {
    // The ranges run from new to old, so each one has to end exactly where the one before it
    // begins. The times lie near a change of clock, month or year, where a wrong step would leave
    // a gap or an empty range.
    const ranges = rangesAt(time, weekStart);
    expect(ranges.slice(1).map(({ to }) => to)).toEqual(
      ranges.slice(0, -1).map(({ from }) => from),
    );
    expect(ranges.filter(({ from, to }) => from >= to)).toEqual([]);
  });

  it('begin at local midnight on both sides of a clock change', () => {
    // The clocks went forward on 29 March. Midnight on the 30th is therefore 22:00 UTC of the day
    // before, but midnight on the 29th is still 23:00 UTC. The fixed offset of 60 minutes would be
    // an hour off for today. As the week starts on this Monday, last week follows yesterday
    // directly.
    expect(rangesAt('2026-03-30T12:00+02:00', 1).slice(0, 3)).toMatchObject([
      { labelHint: 'today', from: '2026-03-29T22:00:00.000Z' },
      { labelHint: 'yesterday', from: '2026-03-28T23:00:00.000Z' },
      { labelHint: 'lastWeek', from: '2026-03-22T23:00:00.000Z' },
    ]);
  });
});

// Only the first query is a plain folder without pages. The last one fails on its second key
// alone, although that key's value is undefined.
it.each([
  [{ folderId: '2' }, false, 'fast-grouped'],
  [{ folderId: '2' }, true, 'regular'],
  [{ folderId: '5' }, false, 'regular'],
  [{ folderId: '2', hasRead: undefined }, false, 'regular'],
])('lists %o with pages %s as %s', (query, isPaginationMode, mode) => {
  expect(chooseListMode({ query, isPaginationMode, isSorted: false, groupsByDate: true })).toBe(
    mode,
  );
});

// Covers an empty order, an unknown field, and two known fields that do not suit the query: one
// for a folder, one for a tag.
it('drops sort values that the table or the folder does not offer', () => {
  expect(isSortValue({ sortByValue: 'date', sortOrderValue: '' })).toBe(false);
  expect(isSortValue({ sortByValue: 'colour', sortOrderValue: 'asc' })).toBe(false);
  expect(isValidSortByValue('fromEmail', { folderId: '1' })).toBe(false);
  expect(isValidSortByValue('toEmail', { tagId: '7' })).toBe(false);
});

// The group has more to load in every case. Without items it takes its total, or else a full page
// of 100, but no rows while collapsed or while only another group loads. An error of its own adds
// one row to its two items, making 3; another group's error adds none.
it.each([
  [{ collapsed: true }, {}, 0],
  [{ total: 3 }, {}, 3],
  [{}, {}, 100],
  [{}, { autoLoadOnlyGroupKey: 'other' }, 0],
  [{ items: [1, 2] }, { firstLoadMoreErrorGroupKey: 'other' }, 2],
  [{ items: [1, 2], loadingMoreError: error }, { firstLoadMoreErrorGroupKey: 'own' }, 3],
])('gives a group %o with %o %i rows', (fields, loading, count) => {
  const group = { key: 'own', label: '', items: [], hasMore: true, isLoadingMore: false };
  expect(
    countGroupRows({ ...group, collapsed: false, ...fields }, { pageSize: 100, ...loading }),
  ).toBe(count);
});

// Rows are 10 high, so at offset 50 "f" is the first in view. Following it to the top would give
// 0, and following "g" below the three unfolded rows would give 80. The offset has to stay 50 in
// both cases.
it.each([
  ['a row that jumps to the top', 'fabcdeghij'],
  ['the rows below one that unfolds', 'abcdef123ghij'],
])('does not follow %s', (_name, after) => {
  const layoutOf = (keys: string) => layOut([...keys].map((key) => ({ key, height: 10 })));
  const view = { scrollTop: 50, viewHeight: 40 };
  expect(findStillOffset(layoutOf('abcdefghij'), layoutOf(after), view, () => true)).toBe(50);
});

// A click that names a folder opens the mail itself even with conversations on; without a folder
// it opens the conversation at that mail. Without a mail id, value holds an error instead of an
// item.
it.each([
  [{ mailId: 'm', sessionId: 's', folderId: '1' }, true, { type: 'mail', isDraftMail: false }],
  [{ mailId: 'm', sessionId: 's' }, true, { type: 'session', locateMailId: 'm' }],
  [{ mailId: 'm', sessionId: 's', folderId: '5' }, true, { isDraftMail: true }],
  [{ sessionId: 's' }, false, { code: 'MAIL_OPEN_ITEM_LACK_MAIL_ID' }],
])('opens %o with conversations %s as %o', (click, isSessionMode, expected) => {
  expect(
    convertMailListItemCallbackDataToOpenItemParam(click, isSessionMode, []).value,
  ).toMatchObject(expected);
});

it.each([
  ['MultiLine', 'Standard', true, { rowHeight: 42, contentInset: 32, childContentHeight: 48 }],
  ['SingleLine', 'Compact', true, { rowHeight: 34, contentInset: 42, childNameColumnWidth: 160 }],
  ['SingleLine', 'Standard', false, { rowHeight: 48, contentInset: 54, childContentHeight: 33 }],
] as const)(
  'measures a %s %s row without avatar',
  (layoutMode, densityMode, useNewLayout, sizes) => {
    const modes = { layoutMode, densityMode, useNewLayout };
    expect(getMailListRowGeometry({ ...modes, hasAvatar: false, hasCheckbox: true })).toMatchObject(
      sizes,
    );
  },
);

it('highlights the sender before a recipient, and earlier keywords first', () => {
  const person = (displayName: string) => ({
    displayName,
    displayEmail: `${displayName}@x.example`,
  });
  const mail = { from: person('ann'), to: [person('bob'), person('cyd')] };
  // 'bob' is the earlier keyword and fits a recipient, but the sender wins, although only the
  // address fits 'n@x'. Between the two recipients below, the order of the keywords decides, not
  // that of the mail.
  expect(resolveHighlightSyntheticName(mail, ['bob', 'n@x'])?.syntheticName).toBe('ann@x.example');
  expect(resolveHighlightSyntheticName(mail, ['cyd', 'bob'])).toMatchObject({
    type: 'to',
    syntheticName: 'cyd',
  });
});

// 'jonas' is part of the name as well, so the name is shown. 'jonas.a' occurs only in the address,
// which is then shown instead.
it.each([
  ['jonas', 'Jonas Adeyemi'],
  ['jonas.a', 'jonas.a@x.example'],
])('shows a person found by the address for "%s" as %s', (keyword, shown) => {
  const from = { displayName: 'Jonas Adeyemi', displayEmail: 'jonas.a@x.example' };
  const hit = resolveHighlightSyntheticName({ from }, [keyword]);
  expect(hit && getHighlightedName(hit, [keyword])).toBe(shown);
});

// Stands for no text at all, text that is not JSON, and JSON without the expected fields. None of
// them may throw.
it.each([undefined, '{', '{"tagId":1}'])('ignores the tag abstract %s', (json) => {
  expect(parseMailAiTagAbstract(json)).toBeUndefined();
});

it('reports the first load only once it has rows, an error or nothing to wait for', () => {
  const initial = { itemCount: 0, isGrouped: true, isLoading: false };
  const group = { key: 'a', isLoading: false };
  // An idle group without rows or error has not reported yet, so there is no result. With no
  // groups at all there is nothing to wait for, which counts as a success.
  expect(getInitialResult({ initial, groups: [group] })).toBeUndefined();
  expect(getInitialResult({ initial, groups: [] })).toEqual({ outcome: 'SUCCESS' });
  expect(getInitialResult({ initial, groups: [{ ...group, error }] })).toEqual({
    outcome: 'FAILURE',
    error,
  });
});
