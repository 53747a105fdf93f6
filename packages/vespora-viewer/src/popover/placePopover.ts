import { clamp } from 'pall-calendar';

const gap = 8;

type Box = Pick<DOMRect, 'top' | 'left' | 'right' | 'bottom'>;

/**
 * Puts a popover beside its anchor, or, where neither side has room, below or above it. The result
 * is relative to the parent and inside it.
 */
export function placePopover(
  anchor: Box,
  { width, height }: { width: number; height: number },
  parent: Box,
) {
  const side = [anchor.right + gap, anchor.left - gap - width].find(
    (left) => left >= parent.left && left + width + gap <= parent.right,
  );
  const fitsBelow = anchor.bottom + gap + height <= parent.bottom;
  const stacked = fitsBelow ? anchor.bottom + gap : anchor.top - gap - height;
  const left = side ?? (anchor.left + anchor.right - width) / 2;
  const top = side === undefined ? stacked : anchor.top;
  return {
    left: clamp(left - parent.left, gap, parent.right - parent.left - width - gap),
    top: clamp(top - parent.top, gap, parent.bottom - parent.top - height - gap),
  };
}
