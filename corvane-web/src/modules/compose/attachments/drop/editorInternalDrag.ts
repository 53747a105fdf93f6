import { useEffect } from 'react';

const markerType = 'application/x-corvane-editor-internal-drag';

export const isEditorInternalDrag = ({ types }: DataTransfer) => types.includes(markerType);

/** Marks drags that start in the body, where a moved image would otherwise look like a file. */
export function useEditorInternalDragMarker(root: HTMLElement | undefined): void {
  useEffect(() => {
    const mark = (event: DragEvent) => event.dataTransfer?.setData(markerType, 'true');
    root?.addEventListener('dragstart', mark);
    return () => root?.removeEventListener('dragstart', mark);
  }, [root]);
}
