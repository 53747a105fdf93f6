/** How many loaded rows a next-page request reads again, to prove that it continues the list. */
export const OVERLAP_COUNT = 5;
export const MAX_OVERLAP_DIFF_COUNT = 2;

export interface OverlapOptions<Item> {
  getItemId: (item: Item) => string;
  /** How many items inside the overlap may be present in only one of the two lists. */
  maxOverlapDiffCount: number;
}

export interface ListOverlap {
  overlapCount: number;
  /** Positions, within the overlap, of items that the other list lacks. */
  additionalIndexInOverlap: readonly number[];
}

export interface ListOverlapInfo {
  preListOverlap: ListOverlap;
  nextListOverlap: ListOverlap;
}

const none: ListOverlap = { overlapCount: 0, additionalIndexInOverlap: [] };
const noOverlap: ListOverlapInfo = { preListOverlap: none, nextListOverlap: none };

/** Matches the end of one list with the start of the next. */
export function getListOverlapInfo<Item>(
  preList: readonly Item[],
  nextList: readonly Item[],
  { getItemId, maxOverlapDiffCount }: OverlapOptions<Item>,
): ListOverlapInfo {
  const nextIds = nextList.map(getItemId);
  const inNext = new Set(nextIds);
  const start = preList.findIndex((item) => inNext.has(getItemId(item)));
  if (start < 0) return noOverlap;

  const preIds = preList.slice(start).map(getItemId);
  const inPre = new Set(preIds);
  const end = nextIds.findLastIndex((id) => inPre.has(id)) + 1;
  const preListOverlap = describeOverlap(preIds, inNext);
  const nextListOverlap = describeOverlap(nextIds.slice(0, end), inPre);

  const addedByNext = nextListOverlap.additionalIndexInOverlap.length;
  const isContained = end === nextList.length && addedByNext === 0;
  const differences = addedByNext + preListOverlap.additionalIndexInOverlap.length;
  return isContained || differences <= maxOverlapDiffCount
    ? { preListOverlap, nextListOverlap }
    : noOverlap;
}

function describeOverlap(ids: string[], otherIds: Set<string>): ListOverlap {
  return {
    overlapCount: ids.length,
    additionalIndexInOverlap: ids.flatMap((id, index) => (otherIds.has(id) ? [] : [index])),
  };
}
