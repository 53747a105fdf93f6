import { MailExpandMode } from 'corvane-interface';
import { connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderFeature } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AppContextProvider, useApp } from '#web/hooks/index.ts';
import { waitFor } from '../../list/testing/renderMailTab.tsx';
import { listOnService } from '../../testing/mailbox.ts';
import { bodyText, button, inPane, menuItem, outsider } from '../testing/renderMail.tsx';
import { getDefaultExpandedMailIds } from './expandMode.ts';
import { SessionDetailV2 } from './SessionDetailV2.tsx';

const cards = () => [...document.querySelectorAll('article')];
const wrappers = () => [...document.querySelectorAll<HTMLElement>('[data-session-mail]')];

/** "Body 0" is the newest. */
async function renderConversation(count: number, locatedIndex?: number) {
  const backend = await connectTestBackend();
  const now = Date.now();
  const mailIds = await Promise.all(
    Array.from({ length: count }, (_, index) =>
      backend.control.receiveMail({
        email: sampleEmail,
        from: outsider,
        subject: 'Tide',
        sessionId: 'tide',
        body: `<p>Body ${index}</p>`,
        date: now - index * 1000,
      }),
    ),
  );
  const locateMailId = locatedIndex === undefined ? undefined : mailIds[locatedIndex];
  const view = inPane(<SessionDetailV2 sessionId="tide" locateMailId={locateMailId} />);
  const rendered = await renderFeature(null, { backend });
  const getCachedCount = async () =>
    unwrap(await rendered.sdk.mailSDK.loadSessionInfo({ sessionId: 'tide' })).messageCount;
  await waitFor(getCachedCount).toBe(count);
  rendered.rerender(view);
  return { ...rendered, mailIds };
}

it('opens at the located mail and renders only the cards that come into view', async () => {
  const { sdk, backend, mailIds } = await renderConversation(60, 40);
  await waitFor(() => cards().map(bodyText)).toEqual(['Body 40']);
  const { top } = wrappers()[40]?.getBoundingClientRect() ?? {};
  expect(top).toBeGreaterThan(0);
  expect(top).toBeLessThan(300);
  expect(wrappers().filter((wrapper) => wrapper.textContent).length).toBeLessThan(25);
  const readIds = async () =>
    (await listOnService(backend, { folderId: '2' }))
      .filter((row) => row.subject === 'Tide' && row.read)
      .map((row) => row.mailId);
  await waitFor(readIds).toEqual([mailIds[40]]);

  await button('Expand').click();
  await page.getByRole('menuitemradio', { name: 'All mails' }).click();
  await waitFor(() => cards().length).toBeGreaterThan(1);
  expect(cards().length).toBeLessThan(25);
  expect(sdk.globalConfigSDK.getUserSettingRM().value.userSetting.mailExpandMode).toBe(
    MailExpandMode.All,
  );
});

it('expands and collapses by keyboard without losing the focus', async () => {
  await renderConversation(3);
  await waitFor(() => wrappers()[1]?.textContent).toContain('Body 1');
  expect(await findAccessibilityFaults()).toEqual([]);
  wrappers()[1]?.focus();
  await userEvent.keyboard('{Enter}');
  await waitFor(() => cards().map(bodyText)).toEqual(['Body 0', 'Body 1']);
  button('Collapse').last().element().focus();
  await userEvent.keyboard('{Enter}');
  await waitFor(() => cards().map(bodyText)).toEqual(['Body 0']);
  await waitFor(() => document.activeElement).toBe(wrappers()[1]);
});

it('offers to go on with an unsent reply, and opens the mail that it answers', async () => {
  const backend = await connectTestBackend();
  const mail = { email: sampleEmail, subject: 'Tide', sessionId: 'tide' };
  await backend.control.receiveMail({ ...mail, from: outsider, body: 'A question' });
  const draftId = await backend.control.receiveMail({
    ...mail,
    folderId: '5',
    from: { email: sampleEmail },
    body: 'Half an answer',
    date: Date.now() + 1000,
  });
  const startComposeFromDraft = vi.fn();
  function Host() {
    const app = useApp();
    return (
      <AppContextProvider api={{ ...app, mail: { ...app.mail, startComposeFromDraft } }}>
        {inPane(<SessionDetailV2 sessionId="tide" />)}
      </AppContextProvider>
    );
  }
  await renderFeature(<Host />, { backend });
  await waitFor(() => cards().map(bodyText)).toEqual(['A question']);
  await page.getByRole('button', { name: /Draft.*Half an answer/ }).click();
  expect(startComposeFromDraft).toHaveBeenCalledWith(draftId);
  expect(cards()).toHaveLength(1);
});

it.each([1, 30])(
  'keeps the open one of %i mails in place when others join above it',
  async (count) => {
    const { backend } = await renderConversation(count);
    await waitFor(() => cards().map(bodyText)).toEqual(['Body 0']);
    const getTop = () => cards()[0]?.getBoundingClientRect().top;
    const top = getTop();
    const mail = { email: sampleEmail, subject: 'Tide', sessionId: 'tide' };
    const joined = page.getByRole('button', { name: 'Mei', exact: true });
    await backend.control.receiveMail({
      ...mail,
      from: { name: 'Mei', email: 'mei@hollin.example' },
    });
    await expect.element(joined).toBeVisible();
    expect(getTop()).toBe(top);
    await backend.control.receiveMail({ ...mail, folderId: '5', from: { email: sampleEmail } });
    await waitFor(() => wrappers().length).toBe(count + 2);
    expect(getTop()).toBe(top);

    await joined.click();
    await waitFor(() => joined.query()).toBeNull();
    expect(getTop()).toBeGreaterThan(top ?? 0);
  },
);

it('keeps the entries of an open menu when the mail changes', async () => {
  const { sdk, mailIds: ids } = await renderConversation(1);
  const entries = () =>
    page
      .getByRole('menuitem')
      .elements()
      .map(({ textContent }) => textContent);
  await button('More').click();
  await expect.element(menuItem('Flag for follow-up')).toBeVisible();
  const shown = entries();
  const items = ids.map((id) => ({ id }));
  await sdk.mailSDK.changeTag({ type: 'mail', ids, items, tagAdd: ['1'], tagRemove: [] });
  await expect.element(button('Flag options').first()).toBeVisible();
  expect(entries()).toEqual(shown);
});

it('flags, moves and deletes single mails from their menus', async () => {
  const { backend } = await renderConversation(3);
  const summariesIn = async (query: object) =>
    (await listOnService(backend, query))
      .filter(({ subject }) => subject === 'Tide')
      .map(({ summary }) => summary);
  await button('More').click();
  await menuItem('Flag for follow-up').click();
  await waitFor(() => summariesIn({ flagId: '1' })).toEqual(['Body 0']);
  // The conversation's own button follows.
  await waitFor(() => button('Mark as done').elements()).toHaveLength(2);

  await button('More').click();
  await menuItem(/^Move to/).hover();
  await page.getByRole('menu', { name: 'Folders' }).getByText('Invoices').click();
  await waitFor(() => summariesIn({ folderId: '2' })).toEqual(['Body 1', 'Body 2']);
  await waitFor(cards).toEqual([]);

  await page.getByText('Body 2').click();
  await page.getByText('External').click({ button: 'right' });
  await menuItem('Delete').click();
  await waitFor(() => summariesIn({ folderId: '6' })).toEqual(['Body 2']);
});

it.each([
  [MailExpandMode.First, 3, ['a']],
  [MailExpandMode.Unread, 3, ['b', 'c']],
  [MailExpandMode.None, 3, []],
  [MailExpandMode.None, 1, ['a']],
])('in mode %i, expands of %i mails %o', (mode, count, ids) => {
  const mails = [{ mailId: 'a', read: true }, { mailId: 'b', read: false }, { mailId: 'c' }];
  expect(getDefaultExpandedMailIds(mails.slice(0, count), mode)).toEqual(ids);
});
