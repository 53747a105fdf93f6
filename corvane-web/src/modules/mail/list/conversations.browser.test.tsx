/*
 * Tests how the mail list behaves when a conversation is expanded and the user works on single
 * mails inside it. The tests that use `expandConversation` get one conversation of three mails
 * above ordinary single mails, then act through the keyboard, clicks or menus. They check two
 * sides: what the page marks, ticks or opens, and what the backend holds in its folders. Because
 * both sides settle asynchronously, assertions on a change wait for it first, and plain `expect`
 * calls follow a wait that has shown the list to be settled.
 */
import { sampleEmail } from 'corvane-testing/browser';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { listOnService } from '../testing/mailbox.ts';
import { renderMailTab, row, rows, subjects, viewport, waitFor } from './testing/renderMailTab.tsx';

/** A conversation of three mails, expanded in the list: "From Cem" is the newest. */
async function expandConversation(options: Parameters<typeof renderMailTab>[0] = {}) {
  // Two single mails plus the conversation's row and its three mails make six rows, so the tests
  // below expect five rows once one of them is gone. Options given by a test override these
  // defaults.
  const tab = await renderMailTab({ mails: 2, userSetting: { sessionMode: true }, ...options });
  const now = Date.now();
  const mailIds: Record<string, string> = {};
  for (const [index, name] of ['Ann', 'Ben', 'Cem'].entries()) {
    // The dates are 500, 400 and 300 ms before `now`, which fixes the order whatever the speed of
    // the backend. The mails are received one by one, and their shared `sessionId` makes them one
    // conversation.
    mailIds[name] = await tab.receive('Berth 12', {
      sessionId: 'berth',
      body: `From ${name}`,
      date: now - 500 + index * 100,
      from: { name, email: `${name.toLowerCase()}@harbour.example` },
    });
  }
  const listIn = async (folderId: string) =>
    (await listOnService(tab.backend, { folderId })).map(({ summary }) => summary);
  // Only mails of the conversation have a summary that starts with "From ", so the filter leaves
  // out a single mail that a test deletes as well.
  const listDeleted = async () =>
    (await listIn('6')).filter((summary) => summary?.startsWith('From '));
  await viewport().getByRole('button', { name: 'Expand, 3' }).click();
  await expect.element(row('From Ann')).toBeVisible();
  return { ...tab, mailIds, listIn, listDeleted };
}

/**
 * The key goes to whatever has the focus, so each test must first click or focus the thing it
 * wants deleted.
 */
const deleteKey = () => userEvent.keyboard('{Delete}');

it.each([
  [
    'the key on its row',
    async () => {
      await row('From Ben').click();
      await deleteKey();
    },
  ],
  [
    'the menu of its row',
    async () => {
      await row('From Ben').click({ button: 'right' });
      await page.getByRole('menuitem', { name: 'Delete', exact: true }).click();
    },
  ],
  [
    'the key after a click into it',
    async () => {
      await row('From Ben').click();
      // The click lands in the opened mail and not in the list, so the key must still find its
      // mail from there.
      const card = page.getByRole('article').filter({ hasText: 'ben@harbour.example' });
      await card.getByText('External').click();
      await deleteKey();
    },
  ],
  [
    'the key on it while it is folded',
    async () => {
      await row('Berth 12').click();
      const folded = page.getByRole('button', { name: /Ben From Ben/ });
      await expect.element(folded).toBeVisible();
      // Focus is set directly, because the mail has to stay folded for this case.
      (folded.element() as HTMLElement).focus();
      await deleteKey();
    },
  ],
])('deletes one mail of a conversation by %s', async (name, remove) => {
  const { listDeleted, listIn, folderId } = await expandConversation();
  await remove();
  // An impatient second press is for the same mail. After a menu, the key is for the marked row.
  if (name.startsWith('the key')) await deleteKey();
  // The second press must neither take another mail nor act on the one already in folder 6, so
  // exactly one mail is there.
  await waitFor(listDeleted).toEqual(['From Ben']);
  await expect.element(page.getByText('Moved to “Deleted”')).toBeVisible();
  // Two single mails and three of the conversation make five, and one deletion leaves four.
  expect(await listIn(folderId)).toHaveLength(4);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

/**
 * Returns a function, so the table below can be built before any page exists. The modifier stays
 * down between the calls and must be released, or later keys and clicks would still carry it.
 */
const clickWith = (modifier: string, name: string) => async () => {
  await userEvent.keyboard(`{${modifier}>}`);
  await row(name).click();
  await userEvent.keyboard(`{/${modifier}}`);
};

// Each case starts from a click on "From Ben". The rows run Berth 12, Cem, Ben, Ann, Mail 0, Mail
// 1, so a Shift click on Mail 1 ticks Mail 0 and Mail 1 and passes over Ann. One arrow down with
// Shift likewise ticks Mail 0. The conversation is ticked only by a Ctrl click on its own row.
it.each<[string, string[], () => Promise<void>]>([
  ['Ctrl and a click on another row', ['Mail 1'], clickWith('Control', 'Mail 1')],
  ['Shift and a click on another row', ['Mail 0', 'Mail 1'], clickWith('Shift', 'Mail 1')],
  ['Shift and an arrow key', ['Mail 0'], () => userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}')],
  ['Ctrl and the space bar', [], () => userEvent.keyboard('{Control>} {/Control}')],
  ['Ctrl and a click on another of its mails', [], clickWith('Control', 'From Ann')],
  ['Shift and a click on another of its mails', [], clickWith('Shift', 'From Ann')],
  ['Ctrl and a click on its own row', ['Berth 12'], clickWith('Control', 'Berth 12')],
])('ticks no conversation around a single mail by %s', async (_name, ticked, extend) => {
  await expandConversation();
  await row('From Ben').click();
  await extend();
  await waitFor(() => subjects('[data-checked="true"]')).toEqual(ticked);
  // Nor by a click on one of its mails while rows can be ticked.
  await row('From Ann').click();
  expect(subjects('[data-checked="true"]')).toEqual(ticked);
});

it('comes back to the single mail once the ticked rows are deleted', async () => {
  const { listDeleted } = await expandConversation();
  await row('From Ben').click();
  // Ticked rows take precedence over the marked mail: the key deletes Mail 1 while "From Ben"
  // stays.
  await clickWith('Control', 'Mail 1')();
  await deleteKey();
  await waitFor(() => rows().length).toBe(5);
  await expect.element(row('From Ben')).toBeVisible();
  // Collects every marked element, so the check also fails if a second row is marked.
  const current = () => [...document.querySelectorAll('[data-cursor="true"]')];
  await waitFor(() => current().map((one) => one.textContent)).toEqual([
    expect.stringContaining('From Ben'),
  ]);
  expect(await listDeleted()).toEqual([]);
});

it('leads the arrow keys to the mails of an expanded conversation', async () => {
  const { getOpenItem, mailIds } = await expandConversation();
  const current = () => document.querySelector('[data-cursor="true"]')?.textContent;
  await row('Berth 12').click();
  // The mails come newest first, and after the oldest one the arrow leaves the conversation for
  // the next row of the list.
  const order = ['From Cem', 'From Ben', 'From Ann', 'Mail 0'];
  for (const text of order) {
    await userEvent.keyboard('{ArrowDown}');
    await waitFor(current).toContain(text);
  }
  for (const text of ['From Ann', 'From Ben']) {
    await userEvent.keyboard('{ArrowUp}');
    await waitFor(current).toContain(text);
  }
  // The open item is still the whole conversation. Only `locateMailId` tells which of its mails
  // the arrows have reached.
  expect(getOpenItem()).toMatchObject({ type: 'session', locateMailId: mailIds.Ben });
});

it('deletes no other mail for one that has gone before the key is pressed', async () => {
  const { mailIds, deleteElsewhere, listIn, folderId } = await expandConversation();
  await row('From Ben').click();
  await deleteElsewhere(mailIds.Ben, { permanently: true });
  await waitFor(() => rows().length).toBe(5);
  // This press has no mail left to act on and must do nothing. Deleting Mail 1 afterwards gives
  // the wait below a visible end: three mails remain, while a wrong deletion by the first press
  // would leave two.
  await deleteKey();
  await row('Mail 1').click();
  await deleteKey();
  await waitFor(() => listIn(folderId)).toEqual(['From Cem', 'From Ann', expect.anything()]);
});

it('deletes a draft that was saved again since it was marked', async () => {
  const { backend, receive, listDeleted } = await expandConversation();
  const draft = { sessionId: 'berth', folderId: '5', body: 'From me' };
  const mailId = await receive('Berth 12', draft);
  await row('Draft: From me').click();
  const edited = { mailId, from: { email: sampleEmail }, subject: 'Berth 12', body: 'From us' };
  const mailJsonData = JSON.stringify(edited);
  // Saves the same draft again from outside the list, so the row that was clicked now shows a
  // newer text than when it was marked.
  await backend.requestAs(sampleEmail, 'MailSaveMail', { mailJsonData });
  await expect.element(row('Draft: From us')).toBeVisible();
  await deleteKey();
  await waitFor(listDeleted).toEqual(['From us']);
});

it('goes on to the next mail of the conversation in this folder, and not by an impatient press', async () => {
  const { receive, listDeleted, getOpenItem } = await expandConversation();
  // This mail belongs to the conversation but lies in another folder, so the mark must pass over
  // it when it moves on.
  const filed = { sessionId: 'berth', folderId: '101', date: Date.now() - 350 };
  await receive('Berth 12', { ...filed, body: 'Filed' });
  await expect.element(row('Filed').last()).toBeVisible();
  // The conversation's own row can hold the same text as its newest mail, and it stands above, so
  // the last match is the row of the mail.
  await row('From Cem').last().click();
  await deleteKey();
  const current = () => document.querySelector('[data-cursor="true"]')?.textContent;
  await waitFor(current).toMatch('From Ben');
  // The clock stands still from here, so the next press comes at no distance in time from this
  // moment and counts as impatient, however slow the test runs.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  await deleteKey();
  // `performance.now()` returns the frozen value here, so the clock jumps by exactly 500 ms. Of
  // the three presses the first deletes Cem, the second is ignored and the third deletes Ben.
  clock.mockReturnValue(performance.now() + 500);
  await deleteKey();
  await waitFor(current).toMatch('From Ann');
  expect(await listDeleted()).toEqual(['From Cem', 'From Ben']);
  expect(getOpenItem()).toMatchObject({ type: 'session' });
});

it('goes on to the next mail also if the list hears of the move before the response', async () => {
  const { sdk, listDeleted } = await expandConversation();
  await row('From Cem').last().click();
  const { requestClient } = sdk.deps;
  // Taken before the spy is installed, since a call through `requestClient` inside the mock would
  // call the mock itself again.
  const send = requestClient.request;
  const released = Promise.withResolvers<void>();
  const requests = vi.spyOn(requestClient, 'request').mockImplementation(async (...request) => {
    const response = await send(...request);
    // The backend has already done the move at this point and only its answer is held back, so the
    // list can hear of the move first.
    if (request[0] === 'MailOperateMails') await released.promise;
    return response;
  });
  onTestFinished(() => requests.mockRestore());
  await deleteKey();
  await expect.element(row('Deleted: From Cem')).toBeVisible();
  // The mark may still be on a mail that is now in the deleted folder. The press must not be taken
  // as a wish to delete it for good, which the missing question below confirms.
  await deleteKey();
  released.resolve();
  const current = () => document.querySelector('[data-cursor="true"]')?.textContent;
  await waitFor(current).toMatch('From Ben');
  expect(page.getByText(/Permanently delete/).elements()).toEqual([]);
  expect(await listDeleted()).toEqual(['From Cem']);
});

it('shows the mails of a conversation that unfolds below another one', async () => {
  const { receive } = await expandConversation();
  // Ten seconds older than the first conversation, so this one is listed below it.
  const tides = { sessionId: 'tides', date: Date.now() - 10_000 };
  for (let count = 1; count <= 12; count++)
    await receive('Tides', { ...tides, body: 'High water' });
  await viewport().getByRole('button', { name: 'Expand, 12' }).click();
  await waitFor(() => row('High water').elements().length).toBeGreaterThan(3);
  // The rows must have appeared without any scrolling, which could otherwise be what brought them
  // in.
  expect(viewport().element().scrollTop).toBe(0);
});

it('goes on to the next conversation once the last mail is deleted', async () => {
  const { getOpenItem, listDeleted } = await expandConversation();
  await row('Berth 12').click();
  for (const name of ['Ann', 'Ben', 'Cem']) {
    await row(`From ${name}`).last().click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Delete', exact: true }).click();
    // Waits for each move before the next menu is opened, so the three deletions do not overlap.
    await waitFor(listDeleted).toContain(`From ${name}`);
  }
  await waitFor(() => rows().length).toBe(2);
  await waitFor(getOpenItem).toMatchObject({ type: 'session' });
  // The last row of the conversation is gone, yet the list must keep the focus, or further keys
  // would reach nothing.
  await expect.element(viewport()).toHaveFocus();
});

it('leaves a mail unread that the user has marked so when the list turns to conversations', async () => {
  const { sdk } = await renderMailTab({ mails: 3 });
  const unread = () => subjects('[data-unread="true"]');
  await row('Mail 1').click();
  await waitFor(unread).toEqual(['Mail 0', 'Mail 2']);
  await row('Mail 1').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Mark as unread' }).click();
  await waitFor(unread).toContain('Mail 1');
  sdk.globalConfigSDK.updateUserSetting({ sessionMode: true });
  // Mail 1 is now shown as a conversation. Waiting for its content makes sure that anything that
  // marks it read on opening has had its chance.
  await waitFor(() => document.querySelector('[data-session-mail] article')).not.toBeNull();
  await row('Mail 2').click();
  // Mail 2 is read by its click, while Mail 1 is still unread although it was open through the
  // change. Only a new click on it, below, reads it.
  await waitFor(unread).toEqual(['Mail 0', 'Mail 1']);
  await row('Mail 1').click();
  await waitFor(unread).toEqual(['Mail 0']);
});

it('leaves a mail where it is that comes while its conversation is open', async () => {
  const { receive, listIn, folderId } = await expandConversation();
  await row('Berth 12').click();
  await expect.element(page.getByRole('heading', { name: 'Berth 12' })).toBeVisible();
  await receive('Berth 12', { sessionId: 'berth', body: 'From Dan', date: Date.now() + 1000 });
  await waitFor(() => document.querySelectorAll('[data-session-mail]')).toHaveLength(4);
  await deleteKey();
  // Six mails less the three that were there when the conversation was opened leave three: the two
  // single ones and "From Dan".
  await waitFor(() => listIn(folderId)).toHaveLength(3);
  expect(await listIn(folderId)).toContain('From Dan');
});

it('keeps a conversation open on another page of the list after one of its mails was deleted', async () => {
  // Eleven single mails and the conversation do not fit on a page of ten, so there is a second
  // page to go to.
  const settings = { mailListPageSizeV2: 10 };
  const { listDeleted, getOpenItem } = await expandConversation({ mails: 11, settings });
  await row('From Ben').click();
  await deleteKey();
  await waitFor(listDeleted).toEqual(['From Ben']);
  await page.getByRole('button', { name: 'Next page' }).click();
  await expect.element(row('Mail 10')).toBeVisible();
  expect(getOpenItem()).toMatchObject({ id: 'berth' });
});
