import {
  fixEventPosition,
  getPosition,
  getViewPort,
  type Point,
  type ViewPort,
} from '../dom/geometry.ts';
import { hide, isShown, show } from '../dom/styles.ts';
import type { PlacementArgs } from './showArgs.ts';

export interface CalcPositionArgs extends PlacementArgs {
  layerNode: HTMLElement;
  /** The layer's parent, in whose coordinates the result is; the page by default. */
  container?: HTMLElement | null;
}

interface Size {
  width: number;
  height: number;
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/**
 * Where to place a layer: on the wanted side of its target, or on the opposite one if only that has
 * room, and inside the visible part of the container. A given point is taken as it is.
 */
export const calcPosition = Object.assign(
  (args: CalcPositionArgs): Point => {
    const target = measureTarget(args);
    const spacing = args.verticalSpacing ?? 0;
    const calcCustomLeft = () =>
      args.customLeftFunc?.({ targetLeft: target.left, targetWidth: target.width });
    if (!args.alignTarget && !args.trigger && !args.evt) {
      return { left: calcCustomLeft() ?? target.left, top: target.bottom + spacing };
    }

    const layer = getNodeSizeWhetherHidden(args.layerNode);
    const area = measureVisibleArea(args.container);
    if (args.direction === 'EAST') {
      const left = placeAround(target.left, target.right, layer.width, area.left, area.right, true);
      return {
        left: shiftInto(left, layer.width, area.left, area.right),
        top: shiftInto(target.top, layer.height, area.top, area.bottom),
      };
    }

    const top = placeAround(
      target.top - spacing,
      target.bottom + spacing,
      layer.height,
      area.top,
      area.bottom,
      args.direction !== 'NORTH',
    );
    const left = args.align === 'RIGHT' ? target.right - layer.width : target.left;
    return {
      left: calcCustomLeft() ?? shiftInto(left, layer.width, area.left, area.right),
      top: shiftInto(top, layer.height, area.top, area.bottom),
    };
  },
  /** The margins of the page that layers keep free, in pixels. */
  { leftReserve: 0, rightReserve: 0, topReserve: 0, bottomReserve: 0 },
);

/** The size with borders. An element that is not displayed is measured invisibly. */
export function getNodeSizeWhetherHidden(element: HTMLElement): Size {
  const isHidden = !isShown(element);
  if (isHidden) {
    hide(element, true);
    show(element);
  }
  const { offsetWidth: width, offsetHeight: height } = element;
  if (isHidden) {
    hide(element);
    show(element, true);
  }
  return { width, height };
}

function measureTarget(args: CalcPositionArgs): Box & { width: number } {
  const element = args.alignTarget ?? args.trigger;
  if (element) {
    const { left, top } = getPosition(element, args.container);
    const { width, height } = getNodeSizeWhetherHidden(element);
    return { left, top, width, right: left + width, bottom: top + height };
  }
  const { left, top } = args.evt
    ? getPointerPosition(args.evt, args.container)
    : { left: args.left ?? 0, top: args.top ?? 0 };
  const { width = 0, right = left, bottom = top } = args;
  return { left, top, width, right, bottom };
}

function getPointerPosition(evt: MouseEvent, container?: HTMLElement | null): Point {
  const { left, top } = fixEventPosition(evt);
  if (!container) return { left, top };
  const origin = getPosition(container);
  return {
    left: left - origin.left - container.clientLeft + container.scrollLeft,
    top: top - origin.top - container.clientTop + container.scrollTop,
  };
}

function measureVisibleArea(container?: HTMLElement | null): Box {
  const view: Omit<ViewPort, 'scrollWidth' | 'scrollHeight'> = container
    ? {
        width: container.clientWidth,
        height: container.clientHeight,
        scrollLeft: container.scrollLeft,
        scrollTop: container.scrollTop,
      }
    : getViewPort();
  const { leftReserve, rightReserve, topReserve, bottomReserve } = container
    ? { leftReserve: 0, rightReserve: 0, topReserve: 0, bottomReserve: 0 }
    : calcPosition;
  return {
    left: view.scrollLeft + leftReserve,
    top: view.scrollTop + topReserve,
    right: view.scrollLeft + view.width - rightReserve,
    bottom: view.scrollTop + view.height - bottomReserve,
  };
}

/** The start of something that ends at `start` or begins at `end`, whichever has room. */
function placeAround(
  start: number,
  end: number,
  size: number,
  min: number,
  max: number,
  prefersEnd: boolean,
): number {
  const fitsBefore = start - size >= min;
  const fitsAfter = end + size <= max;
  const isAfter = fitsBefore === fitsAfter ? prefersEnd : fitsAfter;
  return isAfter ? end : start - size;
}

/** Moves it between `min` and `max`; what is too large begins at `min`. */
function shiftInto(start: number, size: number, min: number, max: number): number {
  return Math.max(min, Math.min(start, max - size));
}
