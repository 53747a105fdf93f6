import { type EitherResult, ok } from 'corvane-err-utils';
import type { MailListPage } from 'corvane-request-routes';
import { getListOverlapInfo, OVERLAP_COUNT, type OverlapOptions } from '../pages/overlap.ts';

const maxRowsPerRequest = 500;
/** Beyond this many scattered changes, reading the whole list again is cheaper. */
const maxWindows = 10;

export interface RowReader<Item, Page extends MailListPage<Item>> extends OverlapOptions<Item> {
  read(offset: number, size: number): Promise<EitherResult<Page>>;
}

/** Reads the first `count` rows. Resolves to one page that holds them all. */
export async function rereadFromTop<Item, Page extends MailListPage<Item>>(
  reader: RowReader<Item, Page>,
  count: number,
): Promise<EitherResult<Page>> {
  const rows: Item[] = [];
  const seenIds = new Set<string>();
  for (;;) {
    const before = rows.length;
    const offset = Math.max(0, before - OVERLAP_COUNT);
    const size = Math.min(count - offset, maxRowsPerRequest);
    const result = await reader.read(offset, size);
    if (result.isErr()) return result;
    const page = result.value;
    const { overlapCount } = getListOverlapInfo(rows, page.dataList, reader).nextListOverlap;
    // The list changed between two requests: keep the part that is known to have no gap.
    if (before > 0 && overlapCount === 0) return ok({ ...page, dataList: rows, hasMore: true });

    for (const item of page.dataList.slice(overlapCount)) {
      const id = reader.getItemId(item);
      if (!seenIds.has(id)) rows.push(item);
      seenIds.add(id);
    }
    const addsNothing = rows.length === before;
    // The service's total may count more than it returns.
    const isEnd = addsNothing && page.dataList.length < size && !page.pageIncomplete;
    const hasMore = page.hasMore && !isEnd;
    if (!hasMore || addsNothing || rows.length >= count) {
      return ok({ ...page, dataList: rows, hasMore });
    }
  }
}

/**
 * Updates loaded rows by reading only the top of the list, the changed rows and the last row. If
 * any of them is not where it is expected, rows were added or removed in between, and it resolves
 * to undefined.
 */
export async function rereadChangedRows<Item, Page extends MailListPage<Item>>(
  reader: RowReader<Item, Page>,
  oldRows: readonly Item[],
  isChanged: (item: Item) => boolean,
  windowSize: number,
): Promise<EitherResult<Page | undefined>> {
  const { getItemId } = reader;
  const top = await reader.read(0, windowSize);
  if (top.isErr() || !top.value.hasMore) return top;

  const topIds = top.value.dataList.map(getItemId);
  const anchor = oldRows.findIndex((item) => getItemId(item) === topIds.at(-1));
  if (anchor < 0) return ok(undefined);
  const inTop = new Set(topIds);
  const below = oldRows.slice(anchor + 1).filter((item) => !inTop.has(getItemId(item)));
  const rows = top.value.dataList.concat(below);

  const offsets: number[] = [];
  let coveredUntil = topIds.length;
  rows.forEach((item, index) => {
    if (index < coveredUntil || !(isChanged(item) || index === rows.length - 1)) return;
    offsets.push(index);
    coveredUntil = index + windowSize;
  });
  if (offsets.length > maxWindows) return ok(undefined);

  let lastPage = top.value;
  for (const offset of offsets) {
    const expectedIds = rows.slice(offset, offset + windowSize).map(getItemId);
    const result = await reader.read(offset, expectedIds.length);
    if (result.isErr()) return result;
    lastPage = result.value;
    const { dataList } = lastPage;
    if (dataList.map(getItemId).join() !== expectedIds.join()) return ok(undefined);
    rows.splice(offset, dataList.length, ...dataList);
  }
  return ok({ ...lastPage, dataList: rows });
}
