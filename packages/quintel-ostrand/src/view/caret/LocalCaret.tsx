import { type CSSProperties, useMemo, useRef } from 'react';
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

/** The caret of the user who sits at this page. */
export function LocalCaret({
  position,
  color,
  style,
  mode,
  controller,
  selection,
}: LocalCaretProps) {
  const { anchor: point, isCollapsed } = selection;
  const pointText = isCollapsed ? point.viewKey : '';
  const offset = useMemo(() => {
    const found = isCollapsed ? controller.query('getCaretOffset', selection) : null;
    return (found ?? {}) as Offset;
  }, [controller, selection, isCollapsed]);
  const element = useRef<HTMLSpanElement>(null);
  useBlinkAnimation(element, pointText, controller, mode);
  const { composing } = controller.value;
  const left = position.left + (offset.left ?? 0);
  const top = position.top + (offset.top ?? 0);
  return (
    <span
      ref={element}
      data-testid="ostrand-caret"
      {...{
        [Selector.caret]: 'true',
        [Selector.point]: pointText,
        [Selector.where]: point.isEdgePoint ? point.edge : point.offset + composing.length,
      }}
      style={{
        ...CURSOR_STYLE,
        background: color,
        height: position.height,
        ...style,
        transform: `translate(${left}px, ${top}px)`,
      }}
    />
  );
}
