import {
  createContext,
  type DependencyList,
  type RefObject,
  useContext,
  useLayoutEffect,
} from 'react';
import { type AnyPoint, EdgePoint, TextPoint } from '../../model/index.ts';
import { findEdgePointPosition, findTextPointPosition } from '../dom/caretLocation.ts';
import { CURSOR_WIDTH } from '../dom/geometry.ts';
import { Selector } from '../dom/Selector.ts';

/** Where an element scrolls its own carets, they are placed relative to it. */
export interface SelectionFrame {
  relativeRect?: { left: number; top: number; scrollLeft: number };
}

export const SelectionContext = createContext<SelectionFrame>({});

/** Moves an element to where the caret of a point stands. */
export function updatePosition(
  caret: HTMLElement,
  point: AnyPoint,
  { relativeRect }: SelectionFrame,
  zoom = 1,
  isHanging = false,
): void {
  const root = caret.closest(`[${Selector.content}]`) ?? undefined;
  const position = point.isEdgePoint
    ? findEdgePointPosition(point, root)
    : findTextPointPosition(point, isHanging ? 'start' : 'end', root);
  const base = relativeRect ?? caret.parentElement?.getBoundingClientRect();
  if (!position || !base) return;
  const left = position.clientLeft - (base.left - (relativeRect?.scrollLeft ?? 0));
  const middle = point.isEdgePoint ? CURSOR_WIDTH / 2 : -CURSOR_WIDTH / 2;
  caret.style.left = `${left / zoom + middle}px`;
  caret.style.top = `${(position.clientTop - base.top) / zoom}px`;
  caret.style.height = `${position.height / zoom}px`;
}

/**
 * Keeps an element at the caret of a point, which is written as the node's key, a hyphen and a place.
 * @deprecated The selection painter shows carets; their plug-in hook is `renderRemoteCaret`.
 */
export function useOffsetPosition(
  caret: RefObject<HTMLElement | null>,
  pointText: string,
  where: number | 'before' | 'after',
  zoom = 1,
  isHanging = false,
  dependencies: DependencyList = [],
): void {
  const frame = useContext(SelectionContext);
  useLayoutEffect(() => {
    const key = pointText.slice(0, Math.max(pointText.lastIndexOf('-'), 0));
    if (!caret.current || key === '') return;
    const point =
      typeof where === 'number'
        ? new TextPoint({ key, offset: where })
        : new EdgePoint({ key, edge: where });
    updatePosition(caret.current, point, frame, zoom, isHanging);
  }, [caret, pointText, where, zoom, isHanging, frame, ...dependencies]);
}
