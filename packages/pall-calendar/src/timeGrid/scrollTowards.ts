import { getBoundsForNode, type Point } from '../selection/geometry.ts';
import { clamp } from '../utils/helpers.ts';

const maxStep = 16;

/** Scrolls a column's time grid a little when a gesture has left its top or bottom edge. */
export function scrollTowards(column: Element, { y }: Point): void {
  const content = column.closest('.vsg-time-content');
  if (!content) return;
  const { top, bottom } = getBoundsForNode(content);
  // The grid may end at the window's edge, which the pointer can't pass.
  const overshoot = y - clamp(y, top, bottom - maxStep);
  if (overshoot) content.scrollTop += clamp(overshoot, -maxStep, maxStep);
}
