/*
 * Image edits on the content model, plus the helpers that dragging uses to find a drop point and
 * clone the selected image. Resizing and replacing both go through one function that locates the
 * model image belonging to a DOM element and hands it to a formatter. Deletion instead selects the
 * element and lets the library delete the selection, then repairs the caret if its paragraph went
 * away. The functions that take a target element return whether the edit really ran, and give
 * false for an element outside the editor.
 */
import { visitParagraphs } from 'editor-content';
import { formatImageWithContentModel } from 'roosterjs-content-model-api';
import {
  cloneModel,
  createContentModelDocument,
  createParagraph,
  deleteSelection,
  getClosestAncestorBlockGroupIndex,
  getSelectedSegments,
  mutateBlock,
  normalizeContentModel,
  setSelection,
  updateImageMetadata,
} from 'roosterjs-content-model-dom';
import type {
  ContentModelDocument,
  ContentModelImage,
  ContentModelSelectionMarker,
  DeleteSelectionStep,
  DOMInsertPoint,
  DOMSelection,
  IEditor,
  ReadonlyContentModelParagraph,
  ShallowMutableContentModelDocument,
} from 'roosterjs-content-model-types';
import type { ImageSize } from './preloadImage.ts';

/**
 * Whole pixels, and at least one: 120.6 becomes 121, and 0.3 becomes 1 rather than an invisible 0.
 */
const normalizeImageLength = (pixels: number) => Math.max(1, Math.round(pixels));

const isInEditor = (editor: IEditor, node: Node) => editor.getDOMHelper().isNodeInEditor(node);

/**
 * Formats an image that need not be selected. The user's own selection is part of the model that
 * gets edited, so it survives even when it lies in the image's paragraph.
 */
export function formatTargetImage(
  editor: IEditor,
  target: HTMLImageElement,
  apiName: string,
  formatter: (image: ContentModelImage) => void,
): boolean {
  if (!isInEditor(editor, target)) return false;
  const selection = editor.getDOMSelection();
  let hasRun = false;
  const format = (image: ContentModelImage) => {
    formatter(image);
    hasRun = true;
  };
  if (selection?.type === 'image' && selection.image === target) {
    formatImageWithContentModel(editor, apiName, format);
    return hasRun;
  }

  let found: ContentModelImage | undefined;
  // The model is built with the img override below before this callback runs, so the image is
  // already found here. Returning false when it was not leaves the content as it is.
  editor.formatContentModel(
    () => {
      if (found) format(found);
      return hasRun;
    },
    { apiName },
    {
      processorOverride: {
        img(group, element, context) {
          context.defaultElementProcessors.img?.(group, element, context);
          // The default processor has just appended the image, so it is the last segment of the
          // group's last paragraph. Comparing the element picks out the target even among images
          // with the same source.
          const paragraph = element === target ? group.blocks.at(-1) : undefined;
          const segment = paragraph?.blockType === 'Paragraph' && paragraph.segments.at(-1);
          if (segment && segment.segmentType === 'Image') found = segment;
        },
      },
    },
  );
  return hasRun;
}

function setImageSize(image: ContentModelImage, size: ImageSize, natural: ImageSize) {
  const width = normalizeImageLength(size.width);
  const height = normalizeImageLength(size.height);
  image.format.width = `${width}px`;
  image.format.height = `${height}px`;
  // A maximum width left in place could still cap the explicit size.
  delete image.format.maxWidth;
  // The order of the spread matters: zeros only fill gaps, so an existing crop or rotation
  // survives, while the sizes below override older ones. A natural size of 0, as of an image that
  // has not loaded, falls back to the recorded value and then to the displayed size.
  updateImageMetadata(image, (metadata) => ({
    leftPercent: 0,
    rightPercent: 0,
    topPercent: 0,
    bottomPercent: 0,
    angleRad: 0,
    ...metadata,
    naturalWidth: natural.width || metadata?.naturalWidth || width,
    naturalHeight: natural.height || metadata?.naturalHeight || height,
    widthPx: width,
    heightPx: height,
  }));
}

export function resizeImage(editor: IEditor, target: HTMLImageElement, size: ImageSize): boolean {
  const natural = { width: target.naturalWidth, height: target.naturalHeight };
  return formatTargetImage(editor, target, 'resizeImageFromQuickToolbar', (image) =>
    setImageSize(image, size, natural),
  );
}

/** Swaps the picture and keeps the width; the height follows the new picture's proportions. */
export function replaceImageSource(
  editor: IEditor,
  target: HTMLImageElement,
  src: string,
  keptWidth: number,
  natural: ImageSize,
): boolean {
  const width = normalizeImageLength(keptWidth);
  return formatTargetImage(editor, target, 'replaceImageSource', (image) => {
    image.src = src;
    // With a kept width of 300 and a new picture of 1200 by 800, the height becomes 300 * 800 /
    // 1200 = 200. The natural width must not be 0.
    setImageSize(image, { width, height: (width * natural.height) / natural.width }, natural);
  });
}

/**
 * Runs as an extra step of the deletion and drops the paragraph that held the image if nothing
 * else is left in it. The search for the list item stops at a table cell or format container, so
 * an image in a table inside a list does not affect the outer item.
 */
export const removeEmptyListParagraphAfterImageDelete: DeleteSelectionStep = (context) => {
  if (context.deleteResult !== 'range') return;
  const { path, paragraph, marker } = context.insertPoint;
  const item =
    path[getClosestAncestorBlockGroupIndex(path, ['ListItem'], ['TableCell', 'FormatContainer'])];
  if (item?.blockGroupType !== 'ListItem' || item.levels.length === 0) return;
  if (paragraph.segments.some((segment) => segment !== marker && segment.segmentType !== 'Br'))
    return;
  // The insert point still refers to the paragraph taken out here; deleteImage detects that and
  // moves the caret.
  mutateBlock(item).blocks = item.blocks.filter((block) => block !== paragraph);
};

function listParagraphs(model: ShallowMutableContentModelDocument) {
  const paragraphs: ReadonlyContentModelParagraph[] = [];
  visitParagraphs(model, (paragraph) => paragraphs.push(paragraph));
  return paragraphs;
}

function addCaret(
  paragraph: ReadonlyContentModelParagraph,
  marker: ContentModelSelectionMarker,
  atEnd: boolean,
) {
  const { segments } = mutateBlock(paragraph);
  // At the end means before trailing line breaks: for text followed by a Br, the marker goes to
  // index 1, between them. A paragraph of only Br segments gives 0.
  const end = segments.findLastIndex(({ segmentType }) => segmentType !== 'Br') + 1;
  segments.splice(atEnd ? end : 0, 0, marker);
}

export function deleteImage(editor: IEditor, target: HTMLImageElement): boolean {
  if (!isInEditor(editor, target)) return false;
  editor.setDOMSelection({ type: 'image', image: target });
  let isDeleted = false;
  editor.formatContentModel(
    (model, context) => {
      const steps = [removeEmptyListParagraphAfterImageDelete];
      // Listed before the deletion, since afterwards the position of a removed paragraph could no
      // longer be found.
      const before = listParagraphs(model);
      const { deleteResult, insertPoint } = deleteSelection(model, steps, context);
      isDeleted = deleteResult === 'range';
      if (!isDeleted || !insertPoint) return false;
      if (!listParagraphs(model).includes(insertPoint.paragraph)) {
        // The caret went away with its paragraph, and moves to the line next to it.
        const index = before.indexOf(insertPoint.paragraph);
        // The previous paragraph is preferred, with the caret at its end; if the first one was
        // removed, the caret goes to the start of the next. Without any neighbor, the removed
        // paragraph is put back to hold the caret.
        const neighbor = before[index - 1] ?? before[index + 1];
        if (neighbor) addCaret(neighbor, insertPoint.marker, index > 0);
        else model.blocks.push(insertPoint.paragraph);
      }
      normalizeContentModel(model);
      return true;
    },
    { apiName: 'deleteImageFromQuickToolbar' },
  );
  return isDeleted;
}

export function isImageInteractionTarget(
  target: EventTarget | null,
  selection: DOMSelection | null,
) {
  if (target instanceof HTMLImageElement) return true;
  if (selection?.type !== 'image' || !(target instanceof Element)) return false;
  // A node's contains does not look into its shadow root, so an image wrapped in one needs the
  // second check.
  return target.contains(selection.image) || Boolean(target.shadowRoot?.contains(selection.image));
}

export function getDropInsertPoint(
  editor: IEditor,
  { clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>,
): DOMInsertPoint | undefined {
  const doc = editor.getDocument();
  const position = doc.caretPositionFromPoint(clientX, clientY);
  const range = doc.caretRangeFromPoint(clientX, clientY);
  const element = doc.elementFromPoint(clientX, clientY);
  // Tried in order of precision. A point outside the editor is skipped like a missing one, and the
  // last resort is the start of the element under the pointer.
  const candidates = [
    position && { node: position.offsetNode, offset: position.offset },
    range && { node: range.startContainer, offset: range.startOffset },
    element && { node: element, offset: 0 },
  ];
  return candidates.find((point) => point && isInEditor(editor, point.node)) ?? undefined;
}

/** A document with only the selected image: its paragraph's format does not travel along. */
export function cloneSelectedImage(
  model: ShallowMutableContentModelDocument,
): ContentModelDocument | undefined {
  const image = getSelectedSegments(model, false, true).find(
    (segment) => segment.segmentType === 'Image' && segment.isSelectedAsImageSelection,
  );
  if (image?.segmentType !== 'Image') return undefined;
  const source = createContentModelDocument();
  source.blocks.push({ ...createParagraph(), segments: [image] });
  const clone = cloneModel(source);
  // Clears the selection flags on the clone alone, so the image in the model stays selected and
  // can still be found as the original.
  setSelection(clone);
  return clone;
}
