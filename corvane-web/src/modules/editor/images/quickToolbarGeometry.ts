export interface Edges {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

const toolbarGap = 8;
export const edgeGap = 4;
export const sizeMenuGap = 4;

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);
const hasArea = (rect: Edges) => rect.right > rect.left && rect.bottom > rect.top;

/** The wanted center, moved so that a box of that width stays visible. */
function fitCenter(center: number, width: number, visible: Edges): number {
  const min = visible.left + width / 2 + edgeGap;
  const max = visible.right - width / 2 - edgeGap;
  return min <= max ? clamp(center, min, max) : (visible.left + visible.right) / 2;
}

/** The part of the editor area that the user can see, in viewport coordinates. */
export function getVisibleEditorRect(area: HTMLElement): Edges | undefined {
  const view = area.ownerDocument.defaultView;
  if (!view) return undefined;
  const visible = { top: 0, left: 0, right: view.innerWidth, bottom: view.innerHeight };
  for (let box: HTMLElement | null = area; box; box = box.parentElement) {
    const { overflowX, overflowY } = view.getComputedStyle(box);
    const rect = box.getBoundingClientRect();
    if (box === area || overflowY !== 'visible') {
      visible.top = Math.max(visible.top, rect.top);
      visible.bottom = Math.min(visible.bottom, rect.bottom);
    }
    if (box === area || overflowX !== 'visible') {
      visible.left = Math.max(visible.left, rect.left);
      visible.right = Math.min(visible.right, rect.right);
    }
  }
  const header = area.previousElementSibling;
  if (header && view.getComputedStyle(header).position === 'sticky') {
    visible.top = Math.max(visible.top, header.getBoundingClientRect().bottom);
  }
  return hasArea(visible) ? visible : undefined;
}

/** The toolbar's horizontal center and top edge in the area's content coordinates. */
export function getImageQuickToolbarPosition(options: {
  image: Edges;
  visible: Edges;
  area: Edges;
  scrollLeft: number;
  scrollTop: number;
  width: number;
  height: number;
}): { left: number; top: number } | undefined {
  const { image, visible, area, height } = options;
  const shown = {
    top: Math.max(image.top, visible.top),
    right: Math.min(image.right, visible.right),
    bottom: Math.min(image.bottom, visible.bottom),
    left: Math.max(image.left, visible.left),
  };
  const minTop = visible.top + edgeGap;
  const maxTop = visible.bottom - height - edgeGap;
  if (!hasArea(shown) || minTop > maxTop) return undefined;

  const above = image.top - height - toolbarGap;
  const below = image.bottom + toolbarGap;
  let top = clamp(shown.top + edgeGap, minTop, maxTop);
  if (image.top >= visible.top) {
    if (above >= minTop) top = Math.min(above, maxTop);
    else if (below <= maxTop) top = below;
  }
  const center = fitCenter((shown.left + shown.right) / 2, options.width, visible);
  return { left: center - area.left + options.scrollLeft, top: top - area.top + options.scrollTop };
}

/** Flips up only when the menu fits there entirely, or it would flicker while scrolling. */
export function getSizeMenuPlacement(
  toolbar: Edges,
  menu: { width: number; height: number },
  visible: Edges,
): { offset: number; isAbove: boolean } {
  const center = (toolbar.left + toolbar.right) / 2;
  const fitsBelow = menu.height <= visible.bottom - toolbar.bottom - sizeMenuGap;
  const fitsAbove = menu.height <= toolbar.top - visible.top - sizeMenuGap;
  return {
    offset: fitCenter(center, menu.width, visible) - center,
    isAbove: !fitsBelow && fitsAbove,
  };
}
