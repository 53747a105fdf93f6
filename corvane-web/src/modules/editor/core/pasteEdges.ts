import { visitParagraphs } from 'editor-content';
import {
  createParagraphDecorator,
  getSelectedParagraphs,
  mutateBlock,
  mutateSegment,
} from 'roosterjs-content-model-dom';
import type {
  FormatContentModelContext,
  ReadonlyContentModelDocument,
  ReadonlyContentModelParagraph,
} from 'roosterjs-content-model-types';

/** Makes an ordinary space of the one with which pasted words begin, if it is between words now. */
function restoreFirstSpace(
  line: ReadonlyContentModelParagraph,
  isPasted: (segment: unknown) => boolean,
): void {
  const index = line.segments.findIndex(isPasted);
  const [previous, first] = [line.segments[index - 1], line.segments[index]];
  if (previous?.segmentType !== 'Text' || first?.segmentType !== 'Text') return;
  if (!/\S$/.test(previous.text) || !/^\u00a0[\p{L}\p{N}]/u.test(first.text)) return;
  mutateSegment(line, first, (text) => {
    if (text.segmentType === 'Text') text.text = ` ${text.text.slice(1)}`;
  });
}

/** The core puts the caret behind the line break of a pasted empty cell, which makes a second line. */
function removeSecondLine(line: ReadonlyContentModelParagraph): void {
  const types = line.segments.map(({ segmentType }) => segmentType).join(' ');
  if (types === 'Br SelectionMarker Br') mutateBlock(line).segments.shift();
}

/**
 * Fits what is pasted into the line with the caret. The core would make an ordinary line of the rest of a
 * heading, and go on in the font of the body.
 */
export function keepPasteEdges(
  model: ReadonlyContentModelDocument,
  context: FormatContentModelContext,
): () => void {
  const lines = getSelectedParagraphs(model);
  const [line] = lines;
  const decorator = line?.decorator;
  const segments = lines.at(-1)?.segments ?? [];
  const rest = segments.slice(segments.findLastIndex(({ isSelected }) => isSelected) + 1);
  const known = new Set<unknown>(lines.flatMap((selected) => selected.segments));
  return () => {
    if (line) restoreFirstSpace(line, (segment) => !known.has(segment));
    visitParagraphs(model, (paragraph) => {
      if (
        decorator &&
        !paragraph.decorator &&
        rest.some((segment) => paragraph.segments.includes(segment))
      ) {
        mutateBlock(paragraph).decorator = createParagraphDecorator(
          decorator.tagName,
          decorator.format,
        );
      }
    });
    const [lineOfCaret] = getSelectedParagraphs(model);
    if (lineOfCaret && !lines.includes(lineOfCaret)) removeSecondLine(lineOfCaret);
    const caret = lineOfCaret?.segments.findIndex(({ isSelected }) => isSelected) ?? 0;
    const last = lineOfCaret?.segments[caret - 1];
    if (lineOfCaret?.decorator?.tagName.startsWith('h')) delete context.newPendingFormat;
    else if (typeof context.newPendingFormat === 'object' && last?.segmentType === 'Text') {
      Object.assign(context.newPendingFormat, last.format);
    }
  };
}
