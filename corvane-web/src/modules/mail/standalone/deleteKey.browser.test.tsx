import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { row, subjects, waitFor } from '../list/testing/renderMailTab.tsx';
import { openMailDetailTab } from '../routes/index.ts';
import { listOnService } from '../testing/mailbox.ts';

const from = { email: 'pilot@harbour.example' };

const tab = (name: string) => page.getByRole('tab', { name });

/** Opens the inbox with three new mails, "Third" being the newest. */
async function openInbox(userSetting = {}) {
  const backend = await connectTestBackend();
  const receive = (subject: string) =>
    backend.control.receiveMail({ email: sampleEmail, from, subject });
  for (const subject of ['First', 'Second', 'Third']) await receive(subject);
  const { sdk } = await renderMainWindow({ backend });
  sdk.globalConfigSDK.updateUserSetting(userSetting);
  await waitFor(subjects).toContain('Third');
  const listDeleted = async () =>
    (await listOnService(backend, { folderId: '6' }))
      .map(({ subject }) => subject)
      .filter((subject) => ['First', 'Second', 'Third'].includes(subject ?? ''));
  async function openInTab(subject: string) {
    await row(subject).click();
    await userEvent.keyboard('{Enter}');
    await expect.element(tab(subject)).toBeVisible();
    await expect.element(page.getByRole('tabpanel').getByRole('article').first()).toBeVisible();
  }
  return { backend, sdk, receive, listDeleted, openInTab };
}

it.each([
  ['mail', {}],
  ['conversation', { sessionMode: true }],
])('deletes the %s of a tab, and closes it', async (_name, userSetting) => {
  const { listDeleted, openInTab } = await openInbox(userSetting);
  await openInTab('Second');
  await userEvent.keyboard('{Delete}');
  await expect.element(tab('Second')).not.toBeInTheDocument();
  expect(await listDeleted()).toEqual(['Second']);
});

it('deletes the mail of a pop-up window, but not from a text field', async () => {
  const { listDeleted, openInTab } = await openInbox();
  await openInTab('Second');
  await page.getByPlaceholder('Search mail, people and files').click();
  await userEvent.keyboard('{Delete}');
  const more = page.getByRole('tabpanel').getByRole('button', { name: 'More', exact: true });
  await more.first().click();
  await page.getByRole('menuitem', { name: 'Open in a pop-up window' }).click();
  const popup = page.getByRole('dialog', { name: 'Second' });
  await expect.element(popup.getByRole('region', { name: 'Second' })).toHaveFocus();
  await expect.element(popup.getByRole('article')).toBeVisible();
  expect(await listDeleted()).toEqual([]);
  await userEvent.keyboard('{Delete}');
  await expect.element(popup).not.toBeInTheDocument();
  expect(await listDeleted()).toEqual(['Second']);
});

it('closes the pop-up window of a mail that another device has moved before', async () => {
  const { backend, sdk, listDeleted, openInTab } = await openInbox();
  const inbox = await listOnService(backend, { folderId: '2' });
  const mailId = inbox.find(({ subject }) => subject === 'Second')?.mailId ?? '';
  await openInTab('Second');
  const more = page.getByRole('tabpanel').getByRole('button', { name: 'More', exact: true });
  await more.first().click();
  await page.getByRole('menuitem', { name: 'Open in a pop-up window' }).click();
  const popup = page.getByRole('dialog', { name: 'Second' });
  await expect.element(popup.getByRole('article')).toBeVisible();
  const move = { op: 'move', argument: '103', mails: JSON.stringify([mailId]) };
  await backend.requestAs(sampleEmail, 'MailOperateMails', move);
  const readId = () => sdk.mailSDK.getMailDetailRM({ mailId }).value.detail?.mailId;
  await waitFor(readId).not.toBe(mailId);
  await popup.getByRole('article').click();
  await userEvent.keyboard('{Delete}');
  await expect.element(popup).not.toBeInTheDocument();
  expect(await listDeleted()).toEqual(['Second']);
});

it('leaves the list alone when the key is held or pressed again as the tab closes', async () => {
  const { receive, listDeleted, openInTab } = await openInbox();
  await row('Third').click();
  await userEvent.keyboard('{Delete}');
  await waitFor(listDeleted).toEqual(['Third']);
  await openInTab('Second');
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  await userEvent.keyboard('{Delete>}');
  await expect.element(tab('Second')).not.toBeInTheDocument();
  await userEvent.keyboard('{Delete>}{/Delete}{Delete}');
  // Whatever else was deleted is gone by the time that this one is listed.
  await receive('Last');
  await waitFor(subjects).toContain('Last');
  expect(subjects()).toContain('First');
  expect(await listDeleted()).toHaveLength(2);
});

it('takes the newest mail of a conversation along that has been open in a hidden tab for longer', async () => {
  const { backend, listDeleted } = await openInbox({ sessionMode: true });
  const receive = (subject: string) =>
    backend.control.receiveMail({ email: sampleEmail, from, subject, sessionId: 'berth' });
  await receive('First');
  openMailDetailTab({ type: 'session', sessionId: 'berth' });
  await expect.element(page.getByRole('tabpanel').getByRole('article')).toBeVisible();
  await tab('Mail').click();
  await receive('Second');
  await page.getByRole('button', { name: 'Expand, 2' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete', exact: true }).click();
  await waitFor(listDeleted).toEqual(['Second', 'First']);
});
