interface Size {
  width: number;
  height: number;
}

interface MouseSurroundings {
  /** Horizontal place of the mouse in the viewport. */
  mouseX: number;
  anchor: { top: number; bottom: number };
  popover: Size;
  viewport: Size;
  /** Distance between the anchor and the popover. */
  offset: number;
}

/** Where a popover stands: below its anchor if there is room or at least as much as above. */
export function placeAtMouse({ mouseX, anchor, popover, viewport, offset }: MouseSurroundings) {
  const spaceBelow = viewport.height - anchor.bottom;
  const isBelow = spaceBelow >= popover.height + offset || spaceBelow >= anchor.top;
  return {
    left: Math.max(0, Math.min(mouseX, viewport.width - popover.width)),
    top: isBelow ? anchor.bottom + offset : anchor.top - popover.height - offset,
  };
}
