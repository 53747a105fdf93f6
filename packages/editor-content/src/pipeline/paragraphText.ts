import {
  createBr,
  createSelectionMarker,
  isWhiteSpacePreserved,
  mutateSegment,
} from 'roosterjs-content-model-dom';
import type {
  ContentModelBlock,
  ContentModelBlockGroup,
  ContentModelParagraph,
  ContentModelSegment,
  ElementProcessor,
  ReadonlyContentModelParagraph,
  ReadonlyContentModelSegment,
} from 'roosterjs-content-model-types';

const isMarker = ({ segmentType }: ReadonlyContentModelSegment) =>
  segmentType === 'SelectionMarker';

/**
 * A line that lost its spaces would have no height, and the next key would go to the line above or below.
 * So would one with only the last line feed of preformatted text.
 */
function keepLineOfCaret({ isImplicit, segments, format }: ContentModelParagraph): void {
  const last = segments.at(-1);
  if (isImplicit || !last || !segments.some(isMarker)) return;
  const isCollapsible = !isWhiteSpacePreserved(format.whiteSpace);
  const isShown = (segment: ContentModelSegment) =>
    !isMarker(segment) &&
    !(isCollapsible && segment.segmentType === 'Text' && !/[^ \t\r\n]/.test(segment.text));
  if (!segments.some(isShown)) {
    segments.splice(0, segments.length, ...segments.filter(isMarker), createBr(last.format));
  }
}

/**
 * The core makes ordinary spaces of non-breaking ones at the end of a run, where a browser then shows
 * only one of two. The core leaves non-breaking ones at the start of a run alone.
 */
export function keepSpacesBetweenRuns(paragraph: ReadonlyContentModelParagraph): void {
  if (isWhiteSpacePreserved(paragraph.format.whiteSpace)) return;
  let previous: ReadonlyContentModelSegment | undefined;
  for (const segment of paragraph.segments) {
    if (isMarker(segment) || (segment.segmentType === 'Text' && segment.text === '')) continue;
    if (
      previous?.segmentType === 'Text' &&
      segment.segmentType === 'Text' &&
      segment.text.startsWith(' ') &&
      (previous.text.endsWith(' ') || previous.text.endsWith('\u00a0'))
    ) {
      mutateSegment(paragraph, segment, (text) => {
        text.text = `\u00a0${text.text.slice(1)}`;
      });
    }
    previous = segment;
  }
}

/**
 * The core renders an ordinary space at the end of a line as a non-breaking one, which shows, but leaves
 * the ordinary one in its model, from which the next command drops it, wherever that is.
 */
function keepSpaceAtEnd(paragraph: ContentModelParagraph): void {
  const { cachedElement, format, segments } = paragraph;
  const isRendered = !cachedElement || segments.some(({ isSelected }) => isSelected);
  if (!isRendered || isWhiteSpacePreserved(format.whiteSpace)) return;
  let next: ContentModelSegment | undefined;
  for (const segment of segments.toReversed()) {
    if (isMarker(segment)) continue;
    const isAtEnd = !next || next.segmentType === 'Br';
    next = segment;
    if (!isAtEnd || segment.segmentType !== 'Text' || !segment.text.endsWith(' ')) continue;
    mutateSegment(paragraph, segment, (text) => {
      text.text = `${text.text.slice(0, -1)}\u00a0`;
    });
  }
}

/**
 * Text without an element of its own, as behind a rule, has no place from which the core could take the
 * start of a selection. The selection would begin with the block around, and the next key delete all
 * that is in between.
 */
function keepSelectionStart({ isImplicit, segments }: ContentModelParagraph): void {
  const [first] = segments;
  if (isImplicit && first?.isSelected && !isMarker(first)) {
    segments.unshift(createSelectionMarker(first.format));
  }
}

/** Makes a paragraph show all that was typed into it. Runs right before it is rendered. */
export function keepTypedText(paragraph: ContentModelParagraph): void {
  keepLineOfCaret(paragraph);
  keepSpacesBetweenRuns(paragraph);
  keepSpaceAtEnd(paragraph);
  keepSelectionStart(paragraph);
}

const isBare = (block: ContentModelBlock | undefined): block is ContentModelParagraph =>
  block?.blockType === 'Paragraph' &&
  Boolean(block.isImplicit) &&
  !block.decorator &&
  Object.keys(block.format).length === 0;

/**
 * Neighbouring paragraphs without an element, as after two list items were joined, are one line. The core
 * would keep their text apart, and double it with a later edit.
 */
export function joinBareParagraphs({ blocks }: ContentModelBlockGroup): void {
  for (let index = blocks.length - 1; index > 0; index--) {
    const [previous, block] = [blocks[index - 1], blocks[index]];
    if (!isBare(previous) || !isBare(block)) continue;
    previous.segments.push(...block.segments);
    blocks.splice(index, 1);
  }
}

/**
 * Reads a text, and tells the core where it is in the model. The core leaves out the first words if a
 * selection begins right before them, and a later edit would double them.
 */
export const processText: ElementProcessor<Text> = (group, node, context) => {
  const paragraph = group.blocks.at(-1);
  const last = paragraph?.blockType === 'Paragraph' ? paragraph.segments.length - 1 : -1;
  const marker = paragraph?.blockType === 'Paragraph' ? paragraph.segments[last] : undefined;
  context.defaultElementProcessors['#text']?.(group, node, context);
  if (paragraph?.blockType !== 'Paragraph' || !marker || paragraph.segments[last] === marker)
    return;
  // Selected words have replaced the mark where the selection begins.
  const words = paragraph.segments.slice(last).filter(({ segmentType }) => segmentType === 'Text');
  context.domIndexer?.onSegment(node, paragraph, words);
};
