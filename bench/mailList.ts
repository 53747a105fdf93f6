/*
 * Runs the list's measurements, then the sidebar's, and joins their figures.
 */
import { measureList } from './mailList/listFigures.ts';
import { measureSidebar } from './mailList/sidebarFigures.ts';

export const name = 'Mail list with 200,000 mails';

export async function run() {
  return [...(await measureList()), ...(await measureSidebar())];
}
