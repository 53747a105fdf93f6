import { measureGrid } from './calendar/gridFigures.ts';

export const name = 'Calendar';

export async function run() {
  return [...(await measureGrid())];
}
