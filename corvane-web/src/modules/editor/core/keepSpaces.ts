import { keepSpacesBetweenRuns, visitParagraphs } from 'editor-content';
import { isWhiteSpacePreserved, mutateSegment } from 'roosterjs-content-model-dom';
import type {
  ReadonlyContentModelDocument,
  ReadonlyContentModelParagraph,
  ReadonlyContentModelSegment,
} from 'roosterjs-content-model-types';
import type { BodySurvey } from './surveyBody.ts';

export const isShown = (segment: ReadonlyContentModelSegment) =>
  segment.segmentType !== 'SelectionMarker' &&
  !(segment.segmentType === 'Text' && segment.text === '');

export const isLineEdge = (segment: ReadonlyContentModelSegment | undefined) =>
  !segment || segment.segmentType === 'Br';

export const spaceAtStart = /^ +/;
export const spaceAtEnd = / +$/;

interface Edge {
  paragraph: ReadonlyContentModelParagraph;
  segment: ReadonlyContentModelSegment;
  isStart: boolean;
}

/** The space right before or behind the selected part of a line. */
function findSpace(paragraph: ReadonlyContentModelParagraph, isStart: boolean): Edge | undefined {
  const { segments } = paragraph;
  const isSelected = (segment: ReadonlyContentModelSegment) => Boolean(segment.isSelected);
  const segment = isStart
    ? segments.slice(segments.findLastIndex(isSelected) + 1).find(isShown)
    : segments.slice(0, segments.findIndex(isSelected)).findLast(isShown);
  if (segment?.segmentType !== 'Text') return undefined;
  return (isStart ? spaceAtStart : spaceAtEnd).test(segment.text)
    ? { paragraph, segment, isStart }
    : undefined;
}

function fixSpace({ paragraph, segment, isStart }: Edge): void {
  mutateSegment(paragraph, segment, (text) => {
    if (text.segmentType !== 'Text') return;
    text.text = text.text.replace(isStart ? spaceAtStart : spaceAtEnd, '\u00a0');
  });
}

function restoreSpace({ paragraph, segment, isStart }: Edge): void {
  mutateSegment(paragraph, segment, (text) => {
    if (text.segmentType !== 'Text') return;
    text.text = isStart ? ` ${text.text.slice(1)}` : `${text.text.slice(0, -1)} `;
  });
}

/** Whether an ordinary space would still show there. */
function isBetweenWords({ paragraph: { segments }, segment, isStart }: Edge): boolean {
  const index = segments.indexOf(segment);
  if (index < 0 || segment.segmentType !== 'Text') return false;
  const isUnchanged = (isStart ? /^\u00a0/ : /\u00a0$/).test(segment.text);
  const neighbour = isStart
    ? segments.slice(0, index).findLast(isShown)
    : segments.slice(index + 1).find(isShown);
  if (!isUnchanged || isLineEdge(neighbour)) return false;
  return neighbour?.segmentType !== 'Text' || !(isStart ? /\s$/ : /^ /).test(neighbour.text);
}

/** Where only typing at the caret can have changed anything since: the core goes on with the same body. */
const settledBodies = new WeakSet<ReadonlyContentModelDocument>();

/**
 * Keeps the spaces around the selection while a command runs. The core drops a space at the edge of a
 * line, so that of "Dear Ida" only "Ida" would stay without "Dear", and what is typed next join that.
 * Returns what makes ordinary spaces of those that are still between words.
 */
export function keepSpaces(
  model: ReadonlyContentModelDocument,
  { selectedLines }: BodySurvey,
): () => void {
  const edges: Edge[] = [];
  if (!settledBodies.has(model)) visitParagraphs(model, keepSpacesBetweenRuns);
  settledBodies.add(model);
  for (const paragraph of selectedLines) {
    if (isWhiteSpacePreserved(paragraph.format.whiteSpace)) continue;
    keepSpacesBetweenRuns(paragraph);
    for (const isStart of [true, false]) {
      const edge = findSpace(paragraph, isStart);
      if (!edge) continue;
      fixSpace(edge);
      edges.push(edge);
    }
  }
  return () => {
    for (const edge of edges) if (isBetweenWords(edge)) restoreSpace(edge);
  };
}
