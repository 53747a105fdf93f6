import { type CSSProperties, useEffect, useLayoutEffect, useRef } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { type DragCallbacks, followHandle } from './dragHandle.ts';
import type { HandleType } from './mobileState.ts';
import { EDGE_WIDTH, HANDLE_COLOR } from './SelectionWidgets.tsx';

/** From a bar's left to where the dot of the end is centred. */
export const BAR_WIDTH: number = EDGE_WIDTH;
// Larger than what is seen of it: a finger has to hit it.
export const BAR_DOT_WIDTH = 28;
export const BAR_DOT_HEIGHT = 28;

const SEEN_SIZE = 12;

const dotStyle: CSSProperties = {
  position: 'fixed',
  zIndex: 1,
  display: 'flex',
  justifyContent: 'center',
  width: BAR_DOT_WIDTH,
  height: BAR_DOT_HEIGHT,
  touchAction: 'none',
};

const seenStyle: CSSProperties = {
  width: SEEN_SIZE,
  height: SEEN_SIZE,
  borderRadius: '50%',
  background: HANDLE_COLOR,
};

export interface DotPlace {
  left: number;
  top: number;
}

interface DragDotProps {
  type: HandleType;
  /** Without one, the dot is hidden. */
  place: DotPlace | null;
  controller: EngineController;
  content: Element;
  callbacks: DragCallbacks;
}

/** The dot by which a finger takes an end of the selection. */
export function DragDot({ type, place, controller, content, callbacks }: DragDotProps) {
  const dot = useRef<HTMLDivElement>(null);
  const latest = useRef(callbacks);
  useLayoutEffect(() => {
    latest.current = callbacks;
  });
  useEffect(() => {
    if (!dot.current) return;
    return followHandle(dot.current, type, controller, content, {
      onDragStart: () => latest.current.onDragStart(),
      onDragging: (event) => latest.current.onDragging(event),
      onDragEnd: () => latest.current.onDragEnd(),
    });
  }, [type, controller, content]);
  return (
    <div
      ref={dot}
      data-testid={`ostrand-dot-${type}`}
      // It stays in the page, because the finger may still hold it.
      style={{
        ...dotStyle,
        ...place,
        alignItems: type === 'start' ? 'end' : 'start',
        visibility: place ? 'visible' : 'hidden',
      }}
    >
      <span style={seenStyle} />
    </div>
  );
}
