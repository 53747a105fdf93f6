/*
 * Works in two steps around a command: first it notes the text segments whose spacing matters,
 * then it rewrites those that ended up in ordinary paragraphs.
 */
import { visitParagraphs } from 'editor-content';
import { createBr, isWhiteSpacePreserved, mutateBlock } from 'roosterjs-content-model-dom';
import type {
  ContentModelSegment,
  ContentModelText,
  ReadonlyContentModelDocument,
  ReadonlyContentModelSegment,
} from 'roosterjs-content-model-types';
import type { BodySurvey } from './surveyBody.ts';

const formattedSpace = /[\n\t]| {2}|^ /;

/**
 * For example, a tab, "a", a line feed and "b" become three non-breaking spaces, a normal space
 * and "a", then a line break and "b". An empty line leaves just its break.
 */
function toLines(text: ContentModelText): ContentModelSegment[] {
  const lines = text.text
    .replaceAll('\t', '    ')
    .replace(/ (?= )|^ /gm, '\u00a0')
    .split('\n');
  return lines.flatMap((line, index) => [
    ...(index > 0 ? [createBr(text.format)] : []),
    ...(line ? [{ ...text, text: line }] : []),
  ]);
}

/**
 * Keeps the line breaks and spaces of preformatted text that a command joins with an ordinary line, where
 * they would all become single spaces. Call the returned function behind the command.
 */
export function keepPreformattedText(
  model: ReadonlyContentModelDocument,
  { preformattedLines }: BodySurvey,
): () => void {
  // Holds the segment objects themselves, so a text is recognized afterwards only if the command
  // moved it rather than copied it.
  const texts = new Set<ReadonlyContentModelSegment>();
  for (const segment of preformattedLines.flatMap(({ segments }) => segments)) {
    if (segment.segmentType === 'Text' && formattedSpace.test(segment.text)) texts.add(segment);
  }
  return () => {
    if (texts.size === 0) return;
    visitParagraphs(model, (paragraph) => {
      // Here the spaces and line breaks still show as they are.
      if (isWhiteSpacePreserved(paragraph.format.whiteSpace)) return;
      if (!paragraph.segments.some((segment) => texts.has(segment))) return;
      const line = mutateBlock(paragraph);
      line.segments = line.segments.flatMap((segment) =>
        segment.segmentType === 'Text' && texts.has(segment) ? toLines(segment) : [segment],
      );
    });
  };
}
