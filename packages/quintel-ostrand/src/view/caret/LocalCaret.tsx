/*
 * Draws the caret as one absolutely placed span and moves it along two paths. After a rendering, a
 * layout effect places the span; between renderings, moveLocalCaret calls the function which that
 * effect has stored for the controller. Both paths run the same function, so position, attributes
 * and blinking stay in step. The map holds one function per controller, and it is there only while
 * a caret is mounted.
 */
import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import type { CaretPosition, EngineController } from '../../engine/index.ts';
import type { Selection } from '../../model/index.ts';
import { CURSOR_WIDTH } from '../dom/geometry.ts';
import { Selector } from '../dom/Selector.ts';
import { type CaretMode, useBlinkAnimation } from './useBlinkAnimation.ts';

export const CURSOR_STYLE: CSSProperties = {
  position: 'absolute',
  top: 0,
  left: 0,
  width: CURSOR_WIDTH,
  pointerEvents: 'none',
};

export interface LocalCaretProps {
  position: CaretPosition;
  color: string;
  style?: CSSProperties;
  mode?: CaretMode;
  controller: EngineController;
  selection: Selection;
}

type Offset = { left?: number; top?: number };

type ShowCaret = (caret: Pick<LocalCaretProps, 'position' | 'selection'>) => void;

const carets = new WeakMap<EngineController, ShowCaret>();

/** Moves the caret of an editor without rendering it. Returns whether there is one. */
export function moveLocalCaret(
  controller: EngineController,
  caret: Parameters<ShowCaret>[0],
): boolean {
  const show = carets.get(controller);
  show?.(caret);
  return show !== undefined;
}

/** The caret of the user who sits at this page. */
export function LocalCaret({
  position,
  color,
  style,
  mode,
  controller,
  selection,
}: LocalCaretProps) {
  const element = useRef<HTMLSpanElement>(null);
  const keepShown = useBlinkAnimation(element, selection.isCollapsed, controller, mode);
  // What follows the caret is never React's: between two renderings, it changes without them.
  useLayoutEffect(() => {
    // Position and selection come in as arguments, not from the props, which are out of date once
    // moveLocalCaret has moved the caret.
    const show: ShowCaret = ({ position: { left, top }, selection }) => {
      const { current: span } = element;
      const { anchor: point, isCollapsed } = selection;
      if (!span) return;
      // An answer may shift the caret from its measured place; a missing left or top counts as 0.
      const found = isCollapsed ? controller.query('getCaretOffset', selection) : null;
      const offset = (found ?? {}) as Offset;
      // At offset 3 with a composing text of length 2, this gives 5; an edge point gives its edge
      // instead.
      const where = point.isEdgePoint
        ? point.edge
        : point.offset + controller.value.composing.length;
      span.setAttribute(Selector.where, String(where));
      const x = left + (offset.left ?? 0);
      const y = top + (offset.top ?? 0);
      span.style.transform = `translate(${x}px, ${y}px)`;
      const place = isCollapsed ? point.viewKey : '';
      // The blinking starts afresh only when the point has changed. The attribute is missing at
      // first, so the first call gets past this line even with an empty place.
      if (span.getAttribute(Selector.point) === place) return;
      span.setAttribute(Selector.point, place);
      keepShown();
    };
    show({ position, selection });
    carets.set(controller, show);
    return () => {
      carets.delete(controller);
    };
  }, [controller, position, selection, keepShown]);
  return (
    <span
      ref={element}
      data-testid="ostrand-caret"
      {...{ [Selector.caret]: 'true' }}
      style={{ ...CURSOR_STYLE, background: color, height: position.height, ...style }}
    />
  );
}
