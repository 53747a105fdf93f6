import { type DragEvent, useState } from 'react';

type Accept = (event: DragEvent) => boolean;

export const hasFiles: Accept = ({ dataTransfer }) => dataTransfer.types.includes('Files');

function useDragTracker(accept: Accept, onDrop?: (event: DragEvent) => unknown) {
  // Moving between descendants enters one and leaves another, so only the balance counts.
  const [depth, setDepth] = useState(0);
  const props = {
    onDragEnter(event: DragEvent) {
      if (accept(event)) setDepth((last) => last + 1);
    },
    onDragLeave: () => setDepth((last) => Math.max(0, last - 1)),
    onDragOver(event: DragEvent) {
      if (accept(event)) event.preventDefault();
    },
    onDrop(event: DragEvent) {
      setDepth(0);
      if (!accept(event)) return;
      event.preventDefault();
      onDrop?.(event);
    },
  };
  return { props, isOver: depth > 0 };
}

export function useDropFileHelper(options: {
  accept?: Accept;
  onDrop: (event: DragEvent) => unknown;
}) {
  const { accept = hasFiles, onDrop } = options;
  const wrapper = useDragTracker(accept);
  const zone = useDragTracker(accept, onDrop);
  return {
    wrapperProps: wrapper.props,
    showDropZone: wrapper.isOver,
    dropZoneProps: zone.props,
    isDraggingOverDropZone: zone.isOver,
  };
}
