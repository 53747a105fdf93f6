/*
 * Runs the three calendar benchmarks one after another, so that they do not compete for the
 * processor, and joins their figures.
 */
import { measureGrid } from './calendar/gridFigures.ts';
import { measureRecurrenceEditor } from './calendar/recurrenceFigures.ts';
import { measureTypingPause } from './calendar/typingPause.ts';

export const name = 'Calendar';

export async function run() {
  return [
    ...(await measureGrid()),
    ...(await measureRecurrenceEditor()),
    ...(await measureTypingPause()),
  ];
}
