/*
 * Works on character offsets in a mail subject. One function splits the text into plain and
 * highlighted pieces, the other grows a deletion until it takes whole variables. Both are pure and
 * share the half-open range type, so a segment can be passed wherever a range is expected.
 */
import { getMatchedAllVariables } from '#web/modules/editor/index.ts';

/** `end` is exclusive. */
export type TextRange = { start: number; end: number };

export interface SubjectSegment extends TextRange {
  key: string;
  type: 'text' | 'highlight';
  text: string;
}

/** Cuts a subject at its variables. Without a known variable there are no segments. */
export function getSubjectSegments(
  subject: string,
  highlightableVariables: readonly string[],
): SubjectSegment[] {
  const segments: SubjectSegment[] = [];
  // Each piece starts where the last one ended, so the segments leave no gap; empty text, as
  // between two adjacent variables, adds none.
  function extendTo(end: number, type: SubjectSegment['type']) {
    const start = segments.at(-1)?.end ?? 0;
    const text = subject.slice(start, end);
    if (text) segments.push({ key: `${type}-${start}-${end}`, type, text, start, end });
  }
  for (const { index, text, name } of getMatchedAllVariables(subject)) {
    const isKnown = highlightableVariables.includes(name.trim());
    extendTo(index, 'text');
    extendTo(index + text.length, isKnown ? 'highlight' : 'text');
  }
  extendTo(subject.length, 'text');
  return segments.some(({ type }) => type === 'highlight') ? segments : [];
}

/** The selection that keeps a deletion from cutting a variable; undefined if none would be cut. */
export function widenDeletion(
  variableRanges: readonly TextRange[],
  direction: 'backward' | 'forward',
  { start, end }: TextRange,
): TextRange | undefined {
  if (start === end) {
    // A bare caret deletes one neighbour: at offset 8, backward tests character 7, which lies in a
    // range 2 to 8, and forward tests 8, which does not.
    const deleted = direction === 'backward' ? start - 1 : start;
    return variableRanges.find((range) => range.start <= deleted && deleted < range.end);
  }
  const touched = variableRanges.filter((range) => start < range.end && end > range.start);
  // Also true when nothing was touched, because `every` holds for an empty list.
  if (touched.every((range) => start <= range.start && range.end <= end)) return undefined;
  return {
    start: Math.min(start, ...touched.map((range) => range.start)),
    end: Math.max(end, ...touched.map((range) => range.end)),
  };
}
