import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { styled } from 'styled-components';
import { numberClamp, type WidthRange } from './columnWidths.ts';

const KeyboardStep = 16;

const Handle = styled.div`
  position: absolute;
  z-index: 2;
  inset: 0 -5px 0 auto;
  width: 8px;
  outline: none;
  cursor: col-resize;
  touch-action: none;

  &::after {
    content: '';
    position: absolute;
    inset: 0 4px 0 2px;
    background: ${({ theme }) => theme.colorLinkPrimary};
    opacity: 0;
    transition: opacity 0.1s;
  }

  &:hover::after {
    opacity: 0.6;
    transition-delay: 0.15s;
  }

  &:active::after,
  &:focus-visible::after {
    opacity: 1;
    transition-delay: 0s;
  }
`;

interface ColumnResizerProps {
  label: string;
  width: number;
  range: WidthRange;
  /** Widths below this are skipped by the keyboard, which jumps to the start of `range`. */
  minStepWidth?: number;
  /** `abort` ends the drag without a call of `onDragEnd`. */
  onDrag: (width: number, abort: () => void) => void;
  onDragEnd: (width: number) => void;
}

/** The handle on the right edge of its parent column. A key press counts as a whole drag. */
export function ColumnResizer({
  label,
  width,
  range,
  minStepWidth = range[0],
  onDrag,
  onDragEnd,
}: ColumnResizerProps) {
  const [min, max] = range;
  const drag = useRef<{ startX: number; startWidth: number; lastWidth?: number }>(undefined);
  const abort = () => {
    drag.current = undefined;
  };

  function start(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return;
    // Keeps the focus and the text selection where they are.
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    // A narrow window may have squeezed the column below its stored width.
    const startWidth = event.currentTarget.parentElement?.offsetWidth ?? width;
    drag.current = { startX: event.clientX, startWidth };
  }

  function track({ clientX }: PointerEvent): number | undefined {
    if (!drag.current) return undefined;
    const { startX, startWidth, lastWidth } = drag.current;
    if (lastWidth === undefined && clientX === startX) return undefined;
    drag.current.lastWidth = numberClamp(Math.round(startWidth + clientX - startX), min, max);
    return drag.current.lastWidth;
  }

  function finish() {
    const lastWidth = drag.current?.lastWidth;
    abort();
    if (lastWidth !== undefined) onDragEnd(lastWidth);
  }

  function step(event: KeyboardEvent) {
    const narrower = Math.max(width - KeyboardStep, minStepWidth);
    const targets: Record<string, number | undefined> = {
      ArrowLeft: width <= minStepWidth ? min : narrower,
      ArrowRight: Math.max(width + KeyboardStep, minStepWidth),
      Home: min,
      End: max,
    };
    const target = targets[event.key];
    if (target === undefined) return;
    event.preventDefault();
    if (numberClamp(target, min, max) !== width) onDragEnd(numberClamp(target, min, max));
  }

  return (
    <Handle
      role="separator"
      tabIndex={0}
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={width}
      aria-valuemin={min}
      aria-valuemax={max}
      data-layout-ignore-click="1"
      onPointerDown={start}
      onPointerMove={(event) => {
        const next = track(event);
        if (next !== undefined) onDrag(next, abort);
      }}
      onPointerUp={(event) => {
        track(event);
        finish();
      }}
      onLostPointerCapture={finish}
      onKeyDown={step}
    />
  );
}
