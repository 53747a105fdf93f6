import { getCharRange } from '../../model/index.ts';

/** How many characters stand behind the caret of the text area. They never change. */
export const CHARACTERS_LENGTH_AFTER_USER_INPUT = 3;

/**
 * What the text area holds at rest. Characters without width have no meaning for input methods,
 * corrections and screen readers, but give a soft keyboard's delete key something to delete.
 */
export const EMPTY_TEXT_AREA_VALUE = '\u200b'.repeat(2 * CHARACTERS_LENGTH_AFTER_USER_INPUT);

interface Cell<Content> {
  current: Content;
}

export interface TextAreaDiff {
  /** The replaced part of the previous value, which ended at its caret. */
  range: [from: number, to: number];
  text: string;
}

const getCaret = (value: string, behind = CHARACTERS_LENGTH_AFTER_USER_INPUT) =>
  Math.max(value.length - behind, 0);

export function resetTextAreaValue(
  area: Cell<HTMLTextAreaElement | null>,
  known: Cell<string>,
): void {
  known.current = EMPTY_TEXT_AREA_VALUE;
  const element = area.current;
  if (!element) return;
  const caret = getCaret(EMPTY_TEXT_AREA_VALUE);
  const { value, selectionStart, selectionEnd } = element;
  // Writing the same again would raise a change of the selection.
  if (value !== EMPTY_TEXT_AREA_VALUE) element.value = EMPTY_TEXT_AREA_VALUE;
  else if (selectionStart === caret && selectionEnd === caret) return;
  element.setSelectionRange(caret, caret);
}

const CONTEXT_STEP = 200;

/** Leaves out what is far from the caret, in steps: typing must not move the text that is kept. */
const countLeftOut = (distance: number) =>
  Math.max(Math.floor(distance / CONTEXT_STEP) - 1, 0) * CONTEXT_STEP;

/** The caret's paragraph, as the text area holds it for screen readers. */
export function describeParagraph(text: string, offset: number): { value: string; caret: number } {
  const start = countLeftOut(offset);
  const end = text.length - countLeftOut(text.length - offset);
  const rest = EMPTY_TEXT_AREA_VALUE.slice(CHARACTERS_LENGTH_AFTER_USER_INPUT);
  const before = rest + text.slice(start, offset);
  const value = before + text.slice(offset, end) + rest;
  // A text area would make line feeds of them, and the next diff would find a change.
  return { value: value.replaceAll('\r', ' '), caret: before.length };
}

/** Tells what replaced which characters in front of the caret, which has so many `behind` it. */
export function diffTextAreaValue(
  previous: string,
  current: string,
  behind?: number,
): TextAreaDiff {
  const [to, caret] = [getCaret(previous, behind), getCaret(current, behind)];
  const limit = Math.min(to, caret);
  let from = 0;
  while (from < limit && previous[from] === current[from]) from += 1;
  // Two emoji may begin alike; only whole characters are replaced.
  for (const [value, end] of [
    [previous, to],
    [current, caret],
  ] as const) {
    if (from > 0 && from < end) from = Math.min(from, getCharRange(value, from)[0]);
  }
  return { range: [from, to], text: current.slice(from, caret) };
}
