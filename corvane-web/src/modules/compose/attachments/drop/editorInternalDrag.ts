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
    // The classic editor's frame would keep the focus, and what is typed next replace the dragged words.
    const focusField = ({ target, dataTransfer }: DragEvent) => {
      const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
      if (isField && dataTransfer && isEditorInternalDrag(dataTransfer)) target.focus();
    };
    root?.addEventListener('dragstart', mark);
    document.addEventListener('drop', focusField);
    return () => {
      root?.removeEventListener('dragstart', mark);
      document.removeEventListener('drop', focusField);
    };
  }, [root]);
}
