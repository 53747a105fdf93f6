/*
 * Fills folder 104 with 200,000 mails before the client runs, then measures searches and, once
 * they are done, the mail merge on the same page, and returns both lists of figures as one.
 */
import { sampleEmail as email } from 'corvane-testing/node';
import { measureMerge } from './search/mergeFigures.ts';
import { measureSearch } from './search/searchFigures.ts';
import { withDesktop } from './support/withDesktop.ts';

export const name = 'Search in 200,000 mails, and a mail merge of 10,000 rows';

const settleMs = 2000;

export function run() {
  return withDesktop(({ service, inClient }) => {
    service.control.fillMailbox({ email, mails: 200_000, folderId: '104' });
    return inClient(
      async (page) => [...(await measureSearch(page, service)), ...(await measureMerge(page))],
      settleMs,
    );
  });
}
