import type { MailPosition } from '../storage/mailDb/index.ts';

/** The dates of mails by their ids, or all mail of the folder. */
export type BodyGap = ReadonlyMap<string, number> | 'all';

export type BodyGaps = ReturnType<typeof createBodyGaps>;

/** Looking at a whole folder costs little more than looking for so many mails in it. */
const largestMailCount = 1000;

/** Remembers which mail was cached without its body, however old: it was moved, or listed anew. */
export function createBodyGaps() {
  const gaps = new Map<string, BodyGap>();

  function add(folderId: string, gap: BodyGap): void {
    const known = gaps.get(folderId) ?? new Map();
    const all = known === 'all' || gap === 'all' ? 'all' : new Map([...known, ...gap]);
    gaps.set(folderId, all !== 'all' && all.size > largestMailCount ? 'all' : all);
  }

  return {
    add,
    addMails: (folderId: string, mails: readonly MailPosition[]) =>
      add(folderId, new Map(mails.map(({ itemId, date }) => [itemId, date]))),
    /** Returns a folder's gap, and forgets it. */
    take(folderId: string): BodyGap {
      const gap = gaps.get(folderId) ?? new Map();
      gaps.delete(folderId);
      return gap;
    },
  };
}
