/*
 * Clicks through the client's window in fixed rounds of mail, folder and tab changes, so that a
 * caller can ask for a number of actions and compare the client before and after them.
 */
import type { Page } from 'playwright-core';
import { inboxRows, openModule, tab } from '../../tests/e2e/support/mainWindow.ts';

const mailsPerRound = 5;
/**
 * The other five are the clicks on Sent, Inbox, Calendar, People and Mail.
 */
const actionsPerRound = mailsPerRound + 5;

/** What users do all day: read mails, change folders, and look into the calendar and at people. */
export async function runMixedActions(page: Page, actions: number): Promise<void> {
  const openFolder = (name: string) =>
    page.getByRole('tree').getByRole('treeitem', { name }).first().click();
  // The modules are opened once; a later call on the same page finds the Calendar tab and skips
  // this.
  if ((await tab(page, 'Calendar').count()) === 0) {
    await openModule(page, 'Calendar');
    await openModule(page, 'People');
  }
  await tab(page, 'Mail').click();
  // Only whole rounds run: 1900 actions make 190 rounds, while 11 would make two rounds, or 20
  // actions.
  for (let done = 0; done < actions; done += actionsPerRound) {
    for (let index = 0; index < mailsPerRound; index += 1) await inboxRows(page).nth(index).click();
    await openFolder('Sent');
    await openFolder('Inbox');
    await tab(page, 'Calendar').click();
    await tab(page, 'People').click();
    await tab(page, 'Mail').click();
  }
}
