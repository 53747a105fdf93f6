/*
 * Checks page joining, the memoised selector, the page processors and the reading of pushed
 * increments. For joining, a list is written as text: each letter is a row and each bar separates
 * two pages, so `parse` and `print` turn whole cases into short strings.
 */
import { describe, expect, it } from 'vitest';
import {
  concatPages,
  createContinuousPagesSelector,
  getContinuousPages,
  getContinuousPagesItemLength,
} from './continuousPages.ts';
import { processIncrementUpdateEvent } from './incrementProcessors.ts';
import { processReplyForwardStatusUpdateForPages, updateTagList } from './pageProcessors.ts';
import type { Pages } from './types.ts';

/**
 * The id ignores case, so 'f' and 'F' are one row with a changed field. One differing row is
 * tolerated: CXDE still joins ABCD, while CXYDE has two extra rows and breaks the chain at index
 * 1.
 */
const options = { getItemId: (item: string) => item.toUpperCase(), maxOverlapDiffCount: 1 };
const trimmed = { ...options, keepOriginPage: false };
const parse = (text: string) => text.split('|').map((page) => [...page]);
const print = (pages: Pages<string>) => pages.map((page) => page.join('')).join('|');

describe('joining pages', () => {
  it.each([
    ['ABCD|CDE', 'ABCD|E', -1],
    ['ABCD|CXDE', 'ABCD|E', -1],
    ['ABCD|CXYDE', 'ABCD', 1],
    ['ABCD|DE|FG', 'ABCD|E', 2],
    ['ABCD|AB', 'ABCD|', -1],
    ['AB||BC', 'AB', 1],
    ['|AB', '|AB', -1],
    ['ABC|CDE|EFA', 'ABC|DE|F', -1],
  ])('%s becomes %s', (raw, shown, breakPageIndex) => {
    // In the last case E goes as overlap, but A goes because the first page already showed it.
    const joined = getContinuousPages(parse(raw), trimmed);
    expect([print(joined.continuousPages), joined.breakPageIndex]).toEqual([shown, breakPageIndex]);
    expect(getContinuousPagesItemLength(parse(raw), options)).toBe(
      shown.replaceAll('|', '').length,
    );
  });

  it.each([
    ['CD|DE', 'next', 'ABCD|DE'],
    ['CXD', 'next', 'ABCD|CXD'],
    ['CXD', 'pre', 'ABCD'],
    ['XY', 'next', 'ABCD'],
  ] as const)('ABCD continued by %s, with the %s side newer, is %s', (next, whichIsNewer, all) => {
    // CXD lies within the reach of ABCD but adds X, so it is appended only when the next side is
    // newer.
    expect(print(concatPages(parse('ABCD'), parse(next), { ...options, whichIsNewer }))).toBe(all);
  });

  it('keeps untouched pages when a field changes, and joins again when rows change', () => {
    // One selector serves all the steps below, so each result depends on the chain left by the one
    // before.
    const select = createContinuousPagesSelector(trimmed);
    const raw = parse('ABC|CDE|EFG');
    const before = select(raw);
    expect(select(raw)).toBe(before);
    const after = select(raw.with(2, [...'EfG']));
    expect(print(after)).toBe('ABC|DE|fG');
    expect(after[1]).toBe(before[1]);
    // `parse` creates new arrays throughout, yet the ids match and the chain is extended. It still
    // remembers A, so the new page shows only H.
    expect(print(select(parse('ABC|CDE|EfG|GAH')))).toBe('ABC|DE|fG|H');
    // The shorter first page forces a new chain, in which A has not been seen yet.
    expect(print(select(parse('BC|CDE|EfG|GAH')))).toBe('BC|DE|fG|AH');
  });
});

describe('page processors', () => {
  it('keeps tag lists sorted, lets removal win, and returns the same array without a change', () => {
    const originTagList = ['A', 'C'];
    expect(updateTagList({ originTagList, tagAdd: ['B', 'D'], tagRemove: ['D'] })).toEqual([
      ...'ABC',
    ]);
    // `toBe` checks identity, which `processTagUpdateForPages` relies on to detect an unchanged
    // item.
    expect(updateTagList({ originTagList, tagAdd: ['A'], tagRemove: ['Z'] })).toBe(originTagList);
  });

  it('marks only the first occurrence of a mail as replied', () => {
    const mail = { id: 'a', status: -1 as const };
    const { pages } = processReplyForwardStatusUpdateForPages<{ id: string; status: -1 | 2 }>({
      pages: [[mail], [mail]],
      mailId: 'a',
      newStatus: 2,
      getMailId: ({ id }) => id,
    });
    expect(pages.flat().map(({ status }) => status)).toEqual([2, -1]);
  });

  it('collects new mail across folders except spam, and does not count silent arrivals', () => {
    const effects = processIncrementUpdateEvent({
      items: [],
      adapter: { getStableId: String },
      matchNewMailsAcrossFolders: true,
      event: {
        newStableIds: { 2: [{ id: 'inbox' }], 3: [{ id: 'spam' }] },
        silenceNewStableIds: { 101: [{ id: 'filed' }] },
      },
    });
    expect(effects).toMatchObject({ newStableIds: ['inbox', 'filed'], newMailCountDelta: 1 });
  });
});
