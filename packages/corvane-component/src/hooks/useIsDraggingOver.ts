import { useMemo, useState } from 'react';

/** Whether something is being dragged over the element that `elementProps` are spread on. */
export function useIsDraggingOver() {
  // Moving between descendants enters one and leaves another, so only the balance counts.
  const [depth, setDepth] = useState(0);
  const elementProps = useMemo(
    () => ({
      onDragEnterCapture: () => setDepth((last) => last + 1),
      onDragLeaveCapture: () => setDepth((last) => Math.max(0, last - 1)),
      onDropCapture: () => setDepth(0),
      onDragEndCapture: () => setDepth(0),
    }),
    [],
  );
  return { elementProps, isDraggingOver: depth > 0 };
}
