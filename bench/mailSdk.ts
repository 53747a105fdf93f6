/*
 * Runs the read flag measurement, then select all, and joins their figures.
 */
import { measureReadFlag } from './mailSdk/readFlag.ts';
import { measureSelectAll } from './mailSdk/selectAll.ts';

export const name = 'Mail SDK with 200,000 mails';

export async function run() {
  return [...(await measureReadFlag()), ...(await measureSelectAll())];
}
