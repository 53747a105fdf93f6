/*
 * Draws a frame over an image and lets its corners be dragged to a new size. A press stores the
 * start and captures the pointer, moves update a preview size in state, and the release hands the
 * last preview to `onResize`. Losing the capture clears the preview, so that the frame follows
 * `box` again.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { keepEditorFocus } from '../popovers/panelStyles.ts';
import type { ImageSize } from './preloadImage.ts';

const minWidth = 16;
/**
 * `direction` is the sign that makes a move away from the image widen it: left at the western
 * corners, right at the eastern ones.
 */
const corners = [
  { name: 'nw', left: '0', top: '0', direction: -1 },
  { name: 'ne', left: '100%', top: '0', direction: 1 },
  { name: 'sw', left: '0', top: '100%', direction: -1 },
  { name: 'se', left: '100%', top: '100%', direction: 1 },
];

const Frame = styled.div`
  position: absolute;
  z-index: 1;
  outline: 1px solid ${({ theme }) => theme.colorPrimary};
  pointer-events: none;
`;

const Handle = styled.div`
  position: absolute;
  box-sizing: border-box;
  width: 10px;
  height: 10px;
  margin: -5px;
  border: 1px solid ${({ theme }) => theme.colorPrimary};
  border-radius: 50%;
  background: ${({ theme }) => theme.colorBackgroundElevated};
  pointer-events: auto;
  touch-action: none;
`;

interface ImageResizeFrameProps {
  /** In the editor area's content coordinates. */
  box: ImageSize & { left: number; top: number };
  onResize: (size: ImageSize) => void;
}

/** Corner handles that keep the proportions. Only the frame moves until the pointer is released. */
export function ImageResizeFrame({ box, onResize }: ImageResizeFrameProps) {
  const [draggedSize, setDraggedSize] = useState<ImageSize>();
  const startX = useRef(0);

  const drag = (event: PointerEvent, direction: number) => {
    // Moves also arrive when the pointer merely hovers over a handle.
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    // Only horizontal movement counts. For a box of 400 × 200, dragging `nw` 50 px to the left
    // gives 450 × 225.
    const width = Math.max(minWidth, box.width + (event.clientX - startX.current) * direction);
    setDraggedSize({ width, height: (width * box.height) / box.width });
  };

  return (
    <Frame style={{ ...box, ...draggedSize }}>
      {corners.map(({ name, left, top, direction }) => (
        <Handle
          key={name}
          data-testid={`image-resize-${name}`}
          style={{ left, top, cursor: `${name}-resize` }}
          onMouseDown={keepEditorFocus}
          onPointerDown={(event) => {
            startX.current = event.clientX;
            // Keeps the moves coming to this handle when the pointer leaves it. The browser
            // releases the capture after `pointerup`, so `onResize` still sees the size; a
            // cancelled drag only clears it.
            event.currentTarget.setPointerCapture(event.pointerId);
          }}
          onPointerMove={(event) => drag(event, direction)}
          onPointerUp={() => draggedSize && onResize(draggedSize)}
          onLostPointerCapture={() => setDraggedSize(undefined)}
        />
      ))}
    </Frame>
  );
}
