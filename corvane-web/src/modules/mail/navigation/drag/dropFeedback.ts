/*
 * Works out where in a row a drop would land, and marks the row and its first child to show it.
 */
import { setMark } from '../tree/treeDom.ts';

export type DropPosition = 'before' | 'on' | 'after';

export type NavigationDropFeedback =
  | { kind: 'internal'; occurrenceId: string; position: DropPosition }
  | { kind: 'external'; occurrenceId: string };

/**
 * Writes all four marks on each call, so passing `undefined` turns every one of them off.
 */
export function syncRowDropFeedback(row: Element, feedback: NavigationDropFeedback | undefined) {
  const content = row.firstElementChild;
  const position = feedback?.kind === 'internal' && feedback.position;
  const isExternal = feedback?.kind === 'external';
  setMark(row, 'data-internal-drop-position', position);
  setMark(row, 'data-external-drop-target', isExternal);
  setMark(content, 'data-drop-target', position === 'on');
  setMark(content, 'data-external-drop-target', isExternal);
}

/** A row that can take children gives its middle half to "on"; any other is split in two. */
export function getDropPosition(row: Element, clientY: number, canNest: boolean): DropPosition {
  const { top, height } = row.getBoundingClientRect();
  // For a row at top 100 with height 32, a pointer at 110 gives 0.3125: "on" if the row can nest,
  // otherwise "before".
  const share = (clientY - top) / height;
  if (canNest && share >= 0.25 && share <= 0.75) return 'on';
  return share < 0.5 ? 'before' : 'after';
}
