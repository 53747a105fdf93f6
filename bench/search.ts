import { measureMerge } from './search/mergeFigures.ts';
import { measureSearch } from './search/searchFigures.ts';
import { withDesktop } from './support/withDesktop.ts';

export const name = 'Search in 200,000 mails, and a mail merge of 10,000 rows';

const settleMs = 2000;

export function run() {
  return withDesktop(async (desktop) => [
    ...(await desktop.inClient(measureMerge, settleMs)),
    ...(await measureSearch(desktop, settleMs)),
  ]);
}
