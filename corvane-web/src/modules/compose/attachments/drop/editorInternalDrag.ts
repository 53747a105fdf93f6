import { useEffect } from 'react';

const markerType = 'application/x-corvane-editor-internal-drag';

export const isEditorInternalDrag = ({ types }: DataTransfer) => types.includes(markerType);

/** Marks drags that start in the body, where a moved image would otherwise look like a file. */
export function useEditorInternalDragMarker(root: HTMLElement | undefined): void {
  useEffect(() => {
    const mark = ({ dataTransfer }: DragEvent) => {
      dataTransfer?.setData(markerType, 'true');
      // The subject and other fields would take the URL of an image for text.
      if (dataTransfer?.types.includes('Files')) dataTransfer.clearData('text/uri-list');
    };
    root?.addEventListener('dragstart', mark);
    return () => root?.removeEventListener('dragstart', mark);
  }, [root]);
}
