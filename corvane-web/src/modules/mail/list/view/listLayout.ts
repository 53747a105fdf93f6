export interface ListEntry {
  /** Stays the same while the entry moves. */
  key: string;
  height: number;
}

export interface ListLayout<Entry extends ListEntry = ListEntry> {
  entries: readonly Entry[];
  /** The top of each entry, followed by the height of the whole list. */
  offsets: Float64Array;
}

export function layOut<Entry extends ListEntry>(entries: readonly Entry[]): ListLayout<Entry> {
  const offsets = new Float64Array(entries.length + 1);
  let top = 0;
  entries.forEach(({ height }, index) => {
    top += height;
    offsets[index + 1] = top;
  });
  return { entries, offsets };
}

export const topOf = ({ offsets }: ListLayout, index: number) => offsets[index] ?? 0;

export const heightOf = (layout: ListLayout) => topOf(layout, layout.entries.length);

function indexAt(layout: ListLayout, y: number): number {
  let low = 0;
  let high = layout.entries.length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (topOf(layout, middle) <= y) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** The entries between two offsets, as arguments for `slice`. */
export function rangeBetween(layout: ListLayout, top: number, bottom: number): [number, number] {
  return [indexAt(layout, top), Math.min(indexAt(layout, bottom) + 1, layout.entries.length)];
}

/** The scroll offset at which the first surviving row in view stays where it is on screen. */
export function findStillOffset(
  before: ListLayout,
  after: ListLayout,
  { scrollTop, viewHeight }: { scrollTop: number; viewHeight: number },
  isAnchor: (key: string) => boolean,
): number | undefined {
  const [start, end] = rangeBetween(before, scrollTop, scrollTop + viewHeight);
  const inView = before.entries.slice(start, end).map(({ key }) => key);
  const wanted = new Set(inView);
  const newIndexes = new Map<string, number>();
  after.entries.forEach(({ key }, index) => {
    if (wanted.has(key)) newIndexes.set(key, index);
  });

  const shifts = inView.flatMap((key, position) => {
    const index = newIndexes.get(key);
    if (index === undefined || !isAnchor(key)) return [];
    return topOf(after, index) - topOf(before, start + position);
  });
  // A conversation that jumps to the top for a new reply must not take the view with it. One that the user has
  // unfolded stays where it is.
  const shift = shifts.find(
    (one, index) => one === 0 || Math.abs(one - (shifts[index + 1] ?? one)) < viewHeight / 2,
  );
  return shift === undefined ? undefined : Math.max(0, scrollTop + shift);
}
