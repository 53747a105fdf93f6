/*
 * Reports the figures of the reading pane as one benchmark.
 */
import { measurePane } from './reading/paneFigures.ts';

export const name = 'Reading mail';

export async function run() {
  return [...(await measurePane())];
}
