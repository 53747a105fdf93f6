/*
 * Takes over the drop of an image that was dragged from within the editor. A dragstart keeps the
 * image element in a variable of the plugin, and the next beforeDrop uses it up: the drop point is
 * resolved, the image becomes the editor's selection, and a single model edit puts a clone there.
 * That edit finds its source through the selection, so the selection has to be set first. Unless a
 * copy is wanted, the original goes in the same edit.
 */
import { formatInsertPointWithContentModel } from 'roosterjs-content-model-api';
import {
  ChangeSource,
  getSelectedSegmentsAndParagraphs,
  mutateBlock,
  setSelection,
} from 'roosterjs-content-model-dom';
import type { DOMInsertPoint, EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { removeSegment } from './editImages.ts';
import {
  cloneSelectedImage,
  getDropInsertPoint,
  isImageInteractionTarget,
} from './imageOperations.ts';

function dropSelectedImage(editor: IEditor, point: DOMInsertPoint, keepOriginal: boolean) {
  formatInsertPointWithContentModel(
    editor,
    point,
    (model, _context, insertPoint) => {
      const block = cloneSelectedImage(model)?.blocks[0];
      const copy = block?.blockType === 'Paragraph' ? block.segments[0] : undefined;
      const [original, source] =
        getSelectedSegmentsAndParagraphs(model, false, false, true)[0] ?? [];
      if (
        copy?.segmentType !== 'Image' ||
        !insertPoint ||
        original?.segmentType !== 'Image' ||
        !source
      )
        return;

      // After a copy both images stay in the body, and a shared id would make a lookup by id
      // ambiguous.
      delete copy.format.id;
      const { segments } = mutateBlock(insertPoint.paragraph);
      segments.splice(segments.indexOf(insertPoint.marker), 0, copy);
      // The index is looked up after the insertion, which may have shifted it: in one paragraph
      // holding marker, text, image, the original moves from 2 to 3.
      if (!keepOriginal) removeSegment(source, source.segments.indexOf(original));
      setSelection(model, copy);
    },
    { apiName: 'dropImage', changeSource: ChangeSource.Drop },
  );
}

/** Moves a dragged image as one undoable edit; with Ctrl or Alt held, copies it. */
export function createImageDragPlugin(): EditorPlugin {
  let detach: (() => void) | undefined;
  let dragged: HTMLImageElement | undefined;
  let editor: IEditor | undefined;
  return {
    getName: () => 'CorvaneImageDrag',
    initialize(instance) {
      editor = instance;
      const onDragStart = ({ target }: Event) => {
        const selection = instance.getDOMSelection();
        // An image inside selected text travels with that text.
        if (selection?.type === 'range' && !selection.range.collapsed) return;
        if (!isImageInteractionTarget(target, selection)) return;
        if (target instanceof HTMLImageElement) dragged = target;
        else if (selection?.type === 'image') dragged = selection.image;
      };
      const onDragEnd = () => {
        dragged = undefined;
      };
      detach = instance.attachDomEvent({
        dragstart: { beforeDispatch: onDragStart },
        dragend: { beforeDispatch: onDragEnd },
      });
    },
    dispose() {
      detach?.();
      editor = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType !== 'beforeDrop' || !editor || !dragged?.isConnected) return;
      const { rawEvent } = event;
      const image = dragged;
      // Cleared ahead of the early return, so that a drop without a usable point leaves nothing
      // behind for a later one.
      dragged = undefined;
      rawEvent.preventDefault();
      const point = getDropInsertPoint(editor, rawEvent);
      if (!point || point.node === image) return;
      editor.setDOMSelection({ type: 'image', image });
      dropSelectedImage(editor, point, rawEvent.ctrlKey || rawEvent.altKey);
    },
  };
}
