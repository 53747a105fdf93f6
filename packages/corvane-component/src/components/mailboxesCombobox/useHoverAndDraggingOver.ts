import { useState } from 'react';

/** Whether the pointer is over an element, empty or with something dragged along. */
export function useHoverAndDraggingOver() {
  const [isHovered, setIsHovered] = useState(false);
  const enter = () => setIsHovered(true);
  const leave = () => setIsHovered(false);
  return {
    isHovered,
    hoverProps: {
      onMouseEnter: enter,
      onDragEnter: enter,
      onMouseLeave: leave,
      onDragLeave: leave,
      onDrop: leave,
    },
  };
}
