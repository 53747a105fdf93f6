/*
 * Draws a row bar and a column bar beside the active table and positions them, with the caller's
 * toolbar, in fixed page coordinates. Each placement clips the table to the visible part of the
 * frame, then sets the boxes, paints the hovered line and finds room for the toolbar. The bars are
 * in the page from creation but stay hidden until a placement finds something visible. Disposing
 * removes the bars and leaves the toolbar to its owner.
 */
import { lineEdge, measureVisibleArea, mirror, type TableGeometry } from './tableGeometry.ts';
import type { Axis } from './tableGrid.ts';

export const accentColor = '#2f7df6';
const barSize = 8;
const toolbarGap = 2;

export type Line = { axis: Axis; index: number };

/** Popup windows and dialogs lie above the page, and the tools of a mail in one above them. */
function findLayerAbove(element: Element): number {
  let layer = 0;
  // A z-index of `auto` parses to NaN and fails the comparison. An inner layer of 50 inside an
  // outer one of 1000 gives 1001, and no layer at all gives 10.
  for (let outer = element.parentElement; outer; outer = outer.parentElement) {
    const zIndex = Number.parseInt(getComputedStyle(outer).zIndex, 10);
    // The outermost one decides.
    if (zIndex > 0) layer = zIndex;
  }
  return Math.max(layer + 1, 10);
}

function createBar(axis: Axis): HTMLElement {
  const bar = document.createElement('div');
  bar.dataset.mailTableBar = axis;
  bar.hidden = true;
  bar.style.cssText = `position: fixed; border-radius: 2px; cursor: ${axis === 'row' ? 'e' : 's'}-resize`;
  return bar;
}

function setBox({ style }: HTMLElement, left: number, top: number, width: number, height: number) {
  for (const [name, value] of Object.entries({ left, top, width, height })) {
    style.setProperty(name, `${value}px`);
  }
}

/** The row and column bars and the toolbar, which lie in the page over the active table. */
export function createTableOverlay(toolbar: HTMLElement, frame: Element) {
  const bars = { row: createBar('row'), column: createBar('column') };
  const zIndex = `${findLayerAbove(frame)}`;
  for (const element of [toolbar, bars.row, bars.column]) element.style.zIndex = zIndex;
  document.body.append(bars.row, bars.column);

  function paintBar(geometry: TableGeometry, axis: Axis, start: number, hovered?: Line) {
    const rest = '#8a94a655';
    if (hovered?.axis !== axis) {
      bars[axis].style.background = rest;
      return;
    }
    // Line edges come in mirrored coordinates for right-to-left columns, so they are mirrored back
    // and then sorted. In a bar starting at 100, edges at 140 and 200 paint from 40 to 100.
    const edges = [hovered.index, hovered.index + 1].map(
      (index) => mirror(geometry, axis, lineEdge(geometry, axis, index)) - start,
    );
    const [from, to] = [Math.min(...edges), Math.max(...edges)];
    const direction = axis === 'row' ? 'bottom' : 'right';
    // A stop at 0 is raised to the position of the stop before it, which gives hard edges in place
    // of a fade.
    bars[axis].style.background =
      `linear-gradient(to ${direction}, ${rest} ${from}px, ${accentColor} 0 ${to}px, ${rest} 0)`;
  }

  function hide() {
    bars.row.hidden = true;
    bars.column.hidden = true;
    // Unlike `display: none`, this keeps the layout, so `place` can measure the toolbar while it
    // is hidden.
    toolbar.style.visibility = 'hidden';
  }

  /** Everything stays inside the visible part of the body, so it never covers the page's controls. */
  function place(geometry: TableGeometry, hovered?: Line) {
    const { rect, frame, rtl } = geometry;
    const area = measureVisibleArea(frame);
    const frameRect = frame.getBoundingClientRect();
    const left = Math.max(rect.left, area.left, frameRect.left);
    const right = Math.min(rect.right, area.right, frameRect.right);
    const [top, bottom] = [Math.max(rect.top, area.top), Math.min(rect.bottom, area.bottom)];
    // The table is scrolled out of view.
    if (right <= left || bottom <= top) return hide();

    const { offsetWidth, offsetHeight } = toolbar;
    // The bar sits just outside the table, and moves over its edge when there is no room.
    const columnBarTop = Math.max(top - barSize, area.top);
    setBox(bars.column, left, columnBarTop, right - left, barSize);
    setBox(bars.row, rtl ? right : Math.max(left - barSize, area.left), top, barSize, bottom - top);
    paintBar(geometry, 'column', left, hovered);
    paintBar(geometry, 'row', top, hovered);
    bars.row.hidden = false;
    bars.column.hidden = false;

    const above = columnBarTop - toolbarGap - offsetHeight;
    const fitsAbove = above >= Math.max(area.top, frameRect.top);
    // Without room above, the toolbar goes under the table, or over its lower part when the
    // visible area ends there.
    const below = Math.min(bottom + toolbarGap, area.bottom - offsetHeight);
    toolbar.style.top = `${fitsAbove ? above : below}px`;
    toolbar.style.left = `${rtl ? left : Math.max(left, right - offsetWidth)}px`;
    toolbar.style.visibility = 'visible';
  }

  return {
    bars,
    place,
    hide,
    contains: (node: Element | undefined) =>
      [toolbar, bars.row, bars.column].some((own) => own.contains(node ?? null)),
    dispose() {
      bars.row.remove();
      bars.column.remove();
    },
  };
}
