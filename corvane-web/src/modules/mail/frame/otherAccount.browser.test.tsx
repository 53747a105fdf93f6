/*
 * Runs the main window in a browser with two accounts and checks what happens when the route shows
 * the second one's mailbox. The first test acts through the page, then reads the folders back from
 * the backend as the colleague, so that a change which is merely displayed doesn't pass. The
 * second changes settings while the colleague's mailbox is open and then goes to the first
 * account's inbox to see that they don't carry over. Steps within a test build on each other and
 * can't be reordered.
 */
import { colleagueEmail, connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { row, subjects, waitFor } from '../list/testing/renderMailTab.tsx';
import { item, readNavigation, rowOf } from '../navigation/testing/renderSidebar.tsx';

/**
 * Without exact, a name would match as part of a longer one and in any letter case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

it('moves, deletes and answers mail in another mailbox, and never into one’s own', async () => {
  const accounts = [sampleEmail, colleagueEmail];
  const backend = await connectTestBackend({ accounts });
  const from = { email: 'pilot@harbour.example' };
  for (const subject of ['Answer', 'Delete', 'Move']) {
    await backend.control.receiveMail({ email: colleagueEmail, from, subject });
  }
  await backend.requestAs(colleagueEmail, 'NavigateCreateFolder', { name: 'Kept', parentId: '' });
  const { folders } = await readNavigation(backend, colleagueEmail);
  // If the folder weren't found, the id would be undefined and JSON.stringify would leave folderId
  // out of the query, so subjectsIn would no longer ask for one folder.
  const keptId = folders.find(({ name }) => name === 'Kept')?.id;
  async function subjectsIn(folderId: string | undefined) {
    const request = { query: JSON.stringify({ folderId }), offset: 0, length: 100 };
    const { dataList } = await backend.requestAs(colleagueEmail, 'MailQueryMailList', request);
    return dataList?.map(({ subject }) => subject);
  }
  await renderMainWindow({ backend, accounts, url: `/mail/@${colleagueEmail}/inbox/all` });
  await waitFor(subjects).toContain('Answer');
  await expect.element(item('Kept')).toBeVisible();
  await expect.element(item('Projects')).toBeVisible();

  // This drop must have no effect: the next line drags the same row again, so the mail still has
  // to be in the list.
  await userEvent.dragAndDrop(row('Move'), rowOf('Projects'));
  await userEvent.dragAndDrop(row('Move'), rowOf('Kept'));
  await expect.poll(() => subjectsIn(keptId)).toEqual(['Move']);
  await row('Delete').click();
  await userEvent.keyboard('{Delete}');
  await expect.poll(() => subjectsIn('6')).toEqual(['Delete']);

  await row('Answer').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Reply', exact: true }).click();
  await expect.element(page.getByRole('textbox', { name: 'Message body' })).toHaveFocus();
  await button('Save draft').click();
  await expect.poll(() => subjectsIn('5')).toEqual(['Re: Answer']);
  await button('Send').click();
  await expect.poll(() => subjectsIn('1')).toEqual(['Re: Answer']);
  // A single read is enough here, because the mail has already arrived in folder 1. It shows that
  // sending took the draft out of folder 5 instead of leaving a copy.
  expect(await subjectsIn('5')).toEqual([]);
});

it('shows another mailbox by the settings of its account, as quick settings do', async () => {
  const accounts = [sampleEmail, colleagueEmail];
  const { runtime } = await renderMainWindow({
    accounts,
    url: `/mail/@${colleagueEmail}/inbox/all`,
  });
  await waitFor(subjects).toContain('Welcome to Northmere');
  const listResizer = page.getByRole('separator', { name: 'Resize the list' });
  await expect.element(listResizer).toBeVisible();
  // The setting is written through the colleague's own SDK, so the list's resizer disappears only
  // if the page follows that account's settings.
  const { globalConfigSDK } = unwrap(await runtime.accounts.getAccountCoreSdk(colleagueEmail));
  globalConfigSDK.updateUserSetting({ mailSplitModeV5: 'none' });
  await expect.element(listResizer).not.toBeInTheDocument();

  await button('Settings').click();
  await page.getByRole('menuitem', { name: 'Quick settings' }).click();
  const quickSettings = page.getByRole('region', { name: 'Quick settings' });
  await expect.element(quickSettings.getByText(colleagueEmail)).toBeVisible();
  // Returns a locator, not a boolean, so the radio button is looked up afresh at each use.
  const isCompact = () => quickSettings.getByRole('radio', { name: 'Compact' });
  await isCompact().click();
  await expect.element(isCompact()).toBeChecked();
  await page
    .getByRole('treeitem', { name: /^Inbox/ })
    .first()
    .click();
  // The resizer is back and Compact is unchecked, although neither setting was reverted: both
  // changes belong to the colleague's account alone.
  await expect.element(listResizer).toBeVisible();
  await expect.element(quickSettings.getByText(sampleEmail)).toBeVisible();
  await expect.element(isCompact()).not.toBeChecked();
});
