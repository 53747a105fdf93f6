import type { AnyPoint, EdgePoint, TextPoint } from '../../model/index.ts';
import { getCaretRects } from './caretGeometry.ts';
import {
  CURSOR_EDGE_MAX_HEIGHT,
  CURSOR_EDGE_OFFSET,
  CURSOR_WIDTH,
  type PlainRect,
} from './geometry.ts';
import { findDOMNodeSafely, type Root } from './lookups.ts';
import { createRange, findDOMPoint } from './points.ts';
import { Selector } from './Selector.ts';

/** Where a caret is shown, in pixels of the page's view divided by the zoom factor. */
export interface PointLocation {
  clientTop: number;
  clientLeft: number;
  height: number;
  /** The block that the caret stands beside. */
  node?: Element;
}

/** Where a line wraps: the end of the upper line, or the start of the lower one. */
export type PreferredEdge = 'start' | 'end';

/**
 * The place in front of the letter that ends at the offset, if a line begins with it. The caller
 * passes how many lines the text had without that letter.
 */
export function findHangingPosition(
  node: Text,
  offset: number,
  originLength: number,
): Omit<PlainRect, 'width'> | null {
  const rects = createRange(node, 0, node, Math.max(offset, 0))?.getClientRects();
  const [previous, last] = [rects?.[rects.length - 2], rects?.[rects.length - 1]];
  if (!rects || !previous || !last || rects.length <= originLength) return null;
  if (last.left >= previous.right) return null;
  const { top, left, height } = last;
  return { top, left, height };
}

export function findEdgePointPosition(
  point: EdgePoint,
  root?: Root,
  maxEdgeHeight: number = CURSOR_EDGE_MAX_HEIGHT,
  zoom = 1,
  isEdgeBeforeTop = false,
): PointLocation | null {
  const element = findDOMNodeSafely(point.key, root);
  const node = element?.hasAttribute(Selector.customSelection)
    ? element.querySelector(`[${Selector.selectionDOM}="true"]`)
    : element;
  if (!node) return null;
  const rect = node.getBoundingClientRect();
  const height = Math.min(Math.round(rect.height), maxEdgeHeight);
  const isBefore = point.edge === 'before';
  const left = isBefore
    ? rect.left - CURSOR_EDGE_OFFSET - CURSOR_WIDTH
    : rect.right + CURSOR_EDGE_OFFSET;
  const isAtTop = isEdgeBeforeTop && isBefore;
  return {
    node,
    clientLeft: left / zoom,
    clientTop: isAtTop ? rect.top / zoom : rect.bottom / zoom - height,
    height,
  };
}

export function findTextPointPosition(
  point: TextPoint,
  preferredEdge: PreferredEdge = 'end',
  root?: Root,
  zoom = 1,
): PointLocation | null {
  const position = findDOMPoint(point, root);
  const rects = position ? getCaretRects(position.node, position.offset) : [];
  const rect = preferredEdge === 'start' ? rects.at(-1) : rects[0];
  if (!rect) return null;
  return { clientTop: rect.top / zoom, clientLeft: rect.left / zoom, height: rect.height / zoom };
}

export function findCaretPosition(
  point: AnyPoint,
  preferredEdge?: PreferredEdge,
  root?: Root,
  maxEdgeHeight?: number,
  zoom?: number,
  isEdgeBeforeTop?: boolean,
): PointLocation | null {
  return point.isEdgePoint
    ? findEdgePointPosition(point, root, maxEdgeHeight, zoom, isEdgeBeforeTop)
    : findTextPointPosition(point, preferredEdge, root, zoom);
}
