import { type DragEvent, useEffect, useState } from 'react';

type Accept = (event: DragEvent) => boolean;

export const hasFiles: Accept = ({ dataTransfer }) => dataTransfer.types.includes('Files');

/** Chromium reports `dragenter` and `dragleave` of frames in no order that could be counted. */
function useDragTracker(accept: Accept, onDrop?: (event: DragEvent) => unknown) {
  const [entered, setEntered] = useState<Element>();
  function enter(event: DragEvent) {
    if (!accept(event)) return;
    event.preventDefault();
    setEntered(event.currentTarget);
  }

  useEffect(() => {
    if (!entered) return;
    const leave = () => setEntered(undefined);
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    const isInside = ({ target }: Event) => target instanceof Node && entered.contains(target);
    window.addEventListener('dragover', (event) => isInside(event) || leave(), options);
    // The mouse reports no moves during a drag, which may have ended in a frame or another program.
    for (const type of ['dragend', 'mousemove']) window.addEventListener(type, leave, options);
    return () => listening.abort();
  }, [entered]);

  const props = {
    onDragEnter: enter,
    onDragOver: enter,
    onDragLeave({ relatedTarget }: DragEvent) {
      if (!relatedTarget) setEntered(undefined);
    },
    onDrop(event: DragEvent) {
      setEntered(undefined);
      if (!accept(event)) return;
      event.preventDefault();
      onDrop?.(event);
    },
  };
  return { props, isOver: entered !== undefined };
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
