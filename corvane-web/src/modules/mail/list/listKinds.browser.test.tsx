/*
 * Checks that the open mail stays open, and the keyboard goes on from it, when the list changes
 * between mails and conversations, by its options menu or by sorting. The tests read the state
 * from the rows: aria-current marks the open one, and a session id in the row's data marks a
 * conversation. As the list changes asynchronously, they wait for a state before they send the
 * next key.
 */
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  renderMailTab,
  row,
  rows,
  rowsInView,
  subjects,
  waitFor,
} from './testing/renderMailTab.tsx';

const openSubjects = () => subjects('[aria-current="true"]');
const countSessions = () => rows().filter(({ dataset }) => dataset.sessionId).length;

async function toggleConversations() {
  await page.getByRole('button', { name: 'List options', exact: true }).click();
  await page.getByRole('menuitemcheckbox', { name: 'Show as conversations' }).click();
}

it('goes on from the open mail when the list turns to conversations and back', async () => {
  const tab = await renderMailTab({ mails: 5, userSetting: { sessionMode: false } });
  const first = await tab.receive('Thread', { sessionId: 't' });
  await tab.receive('Re: Thread', { sessionId: 't' });
  await row('Thread').click();
  await toggleConversations();
  // Seven mails make six rows, as the two with session id 't' share one.
  await waitFor(countSessions).toBe(6);
  await waitFor(tab.getOpenItem).toMatchObject({ type: 'session', locateMailId: first });
  await waitFor(openSubjects).toHaveLength(1);

  await toggleConversations();
  await waitFor(openSubjects).toEqual(['Thread']);
  expect(countSessions()).toBe(0);
  await userEvent.keyboard('{ArrowDown}');
  // The next row down from "Thread" is "Mail 0", so the keyboard starts from the mail that was
  // open, not from the top.
  await waitFor(openSubjects).toEqual(['Mail 0']);

  await toggleConversations();
  await waitFor(countSessions).toBe(6);
  await waitFor(openSubjects).toEqual(['Mail 0']);
  await userEvent.keyboard('{Delete}');
  await waitFor(openSubjects).toEqual(['Mail 1']);
  expect(subjects()).not.toContain('Mail 0');
});

it('shows the row of the open mail among conversations, also far down', async () => {
  await renderMailTab({ mails: 40, userSetting: { sessionMode: false } });
  await row('Mail 0').click();
  // Twenty steps down from "Mail 0" end at "Mail 20", far enough that the changed list has to
  // scroll to it.
  await userEvent.keyboard('{ArrowDown}'.repeat(20));
  await waitFor(openSubjects).toEqual(['Mail 20']);
  await toggleConversations();
  await waitFor(() => rowsInView().join()).toContain('Mail 20');
  expect(openSubjects()).toEqual(['Mail 20']);
});

it('goes on from the open conversation in a sorted list, which shows mails', async () => {
  await renderMailTab({ mails: 4, userSetting: { sessionMode: true } });
  await row('Mail 1').click();
  await page.getByRole('button', { name: 'Sort', exact: true }).click();
  await page.getByRole('menuitemradio', { name: 'Sort by size' }).click();
  await page.getByRole('menuitemradio', { name: 'Smallest first' }).click();
  // Conversations are still switched on, but a sorted list has no conversation rows.
  await waitFor(countSessions).toBe(0);
  await waitFor(openSubjects).toEqual(['Mail 1']);
  await userEvent.keyboard('{Delete}');
  // Compared without regard to order, because the test does not set the sizes that decide it.
  await waitFor(() => subjects().toSorted()).toEqual(['Mail 0', 'Mail 2', 'Mail 3']);

  await page.getByRole('button', { name: 'Reset' }).click();
  await waitFor(countSessions).toBe(3);
  await waitFor(openSubjects).toHaveLength(1);
  await userEvent.keyboard('{Delete}');
  await waitFor(subjects).toHaveLength(2);
});

it('hears keys after a refresh by mouse', async () => {
  await renderMailTab({ mails: 3 });
  await row('Mail 0').click();
  await page.getByRole('button', { name: 'List options', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Refresh' }).click();
  // No click into the list comes before this key, so it arrives only if the menu has given the
  // keyboard back.
  await userEvent.keyboard('{ArrowDown}');
  await waitFor(openSubjects).toEqual(['Mail 1']);
});
