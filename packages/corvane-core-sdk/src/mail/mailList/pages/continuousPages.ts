import { getListOverlapInfo, type OverlapOptions } from './overlap.ts';
import type { Pages } from './types.ts';

export interface ContinuousPagesOptions<Item> extends OverlapOptions<Item> {
  /** Keeps the rows that a page repeats from its predecessor. */
  keepOriginPage: boolean;
}

export interface ContinuousPages<Item> {
  continuousPages: Pages<Item>;
  /** The first page that does not overlap its predecessor, or -1. */
  breakPageIndex: number;
}

interface Link<Item> {
  raw: readonly Item[];
  shown: readonly Item[];
  /** The positions in `raw` that are shown; absent when all are. */
  keptIndexes?: number[];
}

/** Joins pages one by one. It can take later versions of them without joining them again. */
class PageChain<Item> {
  readonly #options: ContinuousPagesOptions<Item>;
  readonly #seenIds = new Set<string>();
  #links: Link<Item>[] = [];
  #breakPageIndex = -1;

  constructor(options: ContinuousPagesOptions<Item>) {
    this.#options = options;
  }

  /** Whether `pages` only changes fields of the joined rows, or appends pages to them. */
  canUpdateTo(pages: Pages<Item>): boolean {
    return (
      this.#breakPageIndex < 0 &&
      this.#links.every(({ raw }, i) => this.#haveSameIds(raw, pages[i]))
    );
  }

  updateTo(pages: Pages<Item>): ContinuousPages<Item> {
    this.#links = this.#links.map((link, index) => {
      const raw = pages[index] ?? link.raw;
      return raw === link.raw ? link : toLink(raw, link.keptIndexes);
    });
    for (const page of pages.slice(this.#links.length)) {
      if (this.#append(page)) continue;
      this.#breakPageIndex = this.#links.length;
      break;
    }
    const continuousPages = this.#links.map(({ shown }) => shown);
    return { continuousPages, breakPageIndex: this.#breakPageIndex };
  }

  #append(page: readonly Item[]): boolean {
    const previous = this.#links.at(-1)?.raw ?? [];
    const { overlapCount } = getListOverlapInfo(previous, page, this.#options).nextListOverlap;
    if (previous.length > 0 && overlapCount === 0) return false;
    const kept = this.#options.keepOriginPage ? undefined : this.#findUnseen(page, overlapCount);
    this.#links.push(toLink(page, kept));
    return true;
  }

  #findUnseen(page: readonly Item[], start: number): number[] | undefined {
    const indexes: number[] = [];
    page.forEach((item, index) => {
      const id = this.#options.getItemId(item);
      if (index < start || this.#seenIds.has(id)) return;
      this.#seenIds.add(id);
      indexes.push(index);
    });
    return indexes.length === page.length ? undefined : indexes;
  }

  #haveSameIds(old: readonly Item[], next: readonly Item[] | undefined): boolean {
    if (old === next) return true;
    const { getItemId } = this.#options;
    return (
      old.length === next?.length &&
      next.every((item, i) => item === old[i] || getItemId(item) === getItemId(old[i] as Item))
    );
  }
}

function toLink<Item>(raw: readonly Item[], keptIndexes?: number[]): Link<Item> {
  return { raw, keptIndexes, shown: keptIndexes?.map((index) => raw[index] as Item) ?? raw };
}

/** The pages up to the first break, without overlaps and without any row twice. */
export function getContinuousPages<Item>(
  pages: Pages<Item>,
  options: ContinuousPagesOptions<Item>,
): ContinuousPages<Item> {
  return new PageChain(options).updateTo(pages);
}

/** Memoises `getContinuousPages`. Changed flags and appended pages cost only the pages involved. */
export function createContinuousPagesSelector<Item>(
  options: ContinuousPagesOptions<Item>,
): (pages: Pages<Item>) => Pages<Item> {
  let chain = new PageChain(options);
  let last: { raw: Pages<Item>; continuous: Pages<Item> } | undefined;
  return (pages) => {
    if (last?.raw !== pages) {
      if (!chain.canUpdateTo(pages)) chain = new PageChain(options);
      last = { raw: pages, continuous: chain.updateTo(pages).continuousPages };
    }
    return last.continuous;
  };
}

export function getTrimOverlapContinuousPagesSize<Item>(
  pages: Pages<Item>,
  options: OverlapOptions<Item>,
): { pagesSize: number[]; breakPageIndex: number } {
  const { continuousPages, breakPageIndex } = getContinuousPages(pages, {
    ...options,
    keepOriginPage: false,
  });
  return { pagesSize: continuousPages.map(({ length }) => length), breakPageIndex };
}

export function getContinuousPagesItemLength<Item>(
  pages: Pages<Item>,
  options: OverlapOptions<Item>,
): number {
  const { pagesSize } = getTrimOverlapContinuousPagesSize(pages, options);
  return pagesSize.reduce((sum, size) => sum + size, 0);
}

export function countItems(pages: Pages<unknown>): number {
  return pages.reduce((sum, { length }) => sum + length, 0);
}

/** Continues `prePages` with those of `nextPages` that add to them. Drops pages that do not join. */
export function concatPages<Item>(
  prePages: Pages<Item>,
  nextPages: Pages<Item>,
  options: OverlapOptions<Item> & { whichIsNewer: 'pre' | 'next' },
): Pages<Item> {
  const untrimmed = { ...options, keepOriginPage: true };
  const pre = getContinuousPages(prePages, untrimmed).continuousPages;
  const last = pre.at(-1);
  if (!last) return nextPages;

  const next = getContinuousPages(nextPages, untrimmed).continuousPages;
  const start = next.findIndex((page) => {
    const { preListOverlap, nextListOverlap } = getListOverlapInfo(last, page, options);
    const addsNothing =
      options.whichIsNewer === 'pre' || nextListOverlap.additionalIndexInOverlap.length === 0;
    const isCovered = nextListOverlap.overlapCount === page.length && addsNothing;
    return preListOverlap.overlapCount > 0 && !isCovered;
  });
  return start < 0 ? pre : [...pre, ...next.slice(start)];
}
