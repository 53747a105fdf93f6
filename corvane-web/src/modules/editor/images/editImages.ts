import { joinUndoStep, visitParagraphs } from 'editor-content';
import { createBr, mutateSegment } from 'roosterjs-content-model-dom';
import type {
  ContentModelImage,
  IEditor,
  ReadonlyContentModelImage,
  ShallowMutableContentModelParagraph,
} from 'roosterjs-content-model-types';

/** A paragraph without any content has no height and could not take the caret. */
export function removeSegment(paragraph: ShallowMutableContentModelParagraph, index: number): void {
  const [removed] = paragraph.segments.splice(index, 1);
  if (paragraph.segments.every(({ segmentType }) => segmentType === 'SelectionMarker')) {
    paragraph.segments.push(createBr(removed?.format));
  }
}

export interface ImageEdit {
  apiName: string;
  /** Filling in a resource is not an editing step, and must not clear the redo stack. */
  recordUndo?: boolean;
  matches: (image: ReadonlyContentModelImage) => boolean;
  update: (image: ContentModelImage, remove: () => void) => void;
}

/** Changes the matching images anywhere in the body. Leaves focus and selection alone. */
export function editImages(editor: IEditor, { apiName, recordUndo, matches, update }: ImageEdit) {
  let isChanged = false;
  editor.formatContentModel(
    (model, context) => {
      visitParagraphs(model, (readonlyParagraph) => {
        for (const segment of [...readonlyParagraph.segments]) {
          if (segment.segmentType !== 'Image' || !matches(segment)) continue;
          const [paragraph, image, index] = mutateSegment(readonlyParagraph, segment);
          if (!image) continue;
          update(image, () => removeSegment(paragraph, index));
          isChanged = true;
        }
      });
      if (!recordUndo) context.skipUndoSnapshot = 'SkipAll';
      if (isChanged) context.newPendingFormat = 'preserve';
      return isChanged;
    },
    { apiName },
  );
  if (isChanged && !recordUndo) joinUndoStep(editor);
}
