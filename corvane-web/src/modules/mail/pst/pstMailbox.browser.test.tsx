/*
 * Drives the main window in a real browser against a test backend, with a mailbox imported from a
 * PST file written for each test. The tests first go through `showArchive`, which leaves the
 * folder `Old` open, and then act as a user would by role and label. Where an answer must be slow,
 * damaged or failing, they replace the handler of `pstRequestClient.request` after the import, so
 * that the import itself runs normally. Results are read from the screen, from the recorded
 * backend calls or from the list of tabs.
 */
import { err, GlobalErrCode, ok, serializeResult } from 'corvane-err-utils';
import { colleagueEmail, connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { row, rows, subjects, viewport, waitFor } from '../list/testing/renderMailTab.tsx';

const ann = { name: 'Ann Lee', emailAddress: 'ann@example.com' };
const pane = () => page.getByRole('region', { name: 'Reading pane' });
const folder = (name: string) =>
  page.getByRole('tree', { name: 'Archive' }).getByText(name, { exact: true });

/**
 * The keys of `folders` are folder paths, so `Old/Deep` is a folder inside `Old`. An `Old` folder
 * is required, because it is clicked before the window is handed over.
 */
async function showArchive(folders: Record<string, object[]>) {
  const backend = await connectTestBackend();
  const window = await renderMainWindow({ backend });
  const filePath = await backend.writePstFile('Archive.pst', folders);
  const { management, imported } = window.runtime.pstMailboxes;
  const { accountId } = unwrap(await management.importMailboxFromPST({ filePath }));
  // The list of mailboxes is waited for separately from the import's own result. The array must
  // match in length too, so exactly one mailbox may be there.
  await waitFor(() => imported.mailboxes.getValue()?.value).toMatchObject([{ status: 'imported' }]);
  await folder('Old').click();
  await expect.element(viewport()).toBeVisible();
  return { ...window, remove: () => management.removeMailbox({ accountId }) };
}

it('browses by keyboard through pages of a folder, and changes no mail', async () => {
  // The list shows the highest number first: `Mail 129` is at the top, one step down is `Mail
  // 128`, and the end is `Mail 0`.
  const mails = Array.from({ length: 130 }, (_, n) => ({ subject: `Mail ${n}`, from: ann }));
  const { backend, container } = await showArchive({ Old: mails });
  await row('Mail 129').click();
  await expect.element(pane().getByRole('heading', { name: 'Mail 129' })).toBeVisible();
  // Without a first row the result would be undefined rather than null, so this also fails on an
  // empty list.
  expect(rows()[0]?.querySelector('.status button, .toolbar')).toBeNull();
  expect(
    await findAccessibilityFaults(container.querySelector('search')?.parentElement ?? container),
  ).toEqual([]);
  expect(await findAccessibilityFaults(pane().element())).toEqual([]);

  // Delete comes first to show that it does nothing. If it removed `Mail 129` and moved on to
  // `Mail 128`, the arrow would then lead to `Mail 127`.
  await userEvent.keyboard('{Delete}{ArrowDown}');
  await expect.element(pane().getByRole('heading', { name: 'Mail 128' })).toBeVisible();
  // The end of the list can move while further pages load, so End is pressed again on each attempt
  // until the current row is `Mail 0`.
  await expect
    .poll(async () => {
      await userEvent.keyboard('{End}');
      return subjects('[aria-current="true"]');
    })
    .toEqual(['Mail 0']);
  // The service must never hear of an imported mail.
  const sent = JSON.stringify(backend.callsOf('requestClient.request'));
  expect(sent).not.toContain(rows().at(-1)?.dataset.mailId);

  // Closing the mail brings back the empty pane, not the next mail.
  await pane().getByRole('button', { name: 'Close' }).click();
  await expect.element(page.getByText('Select a mail to read it here')).toBeVisible();
});

it('is reached from the collapsed sidebar, by keyboard too', async () => {
  // The two folders hold different subjects, so the list alone tells which one is open.
  await showArchive({ Old: [{ subject: 'Seen' }], New: [{ subject: 'Fresh' }] });
  await page.getByRole('button', { name: 'Collapse the sidebar' }).click();
  const entry = page.getByRole('button', { name: 'Imported mailboxes' });
  await expect.element(entry).toHaveAttribute('aria-current', 'true');
  // The focus is set without a click, so that Enter alone has to open the panel.
  entry.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(folder('New')).toBeVisible();
  // The panel takes the focus once it is fully open.
  await waitFor(() => document.activeElement?.closest('[role="tooltip"]')).toBeTruthy();
  // Tab goes into the folder tree, the letter picks `New` by its first letter, and Enter opens it.
  await userEvent.keyboard('{Tab}n{Enter}');
  await waitFor(subjects).toEqual(['Fresh']);
  // Choosing a folder also closes the panel, so its tree must be gone.
  await expect.element(folder('New')).not.toBeInTheDocument();
});

it('filters a folder, and searches all folders', async () => {
  // A mail without `isRead` counts as unread, as `Unseen` does below. The word to search for
  // stands only in the body of a mail in the subfolder, so neither a subject nor the open folder
  // can produce the hit.
  const { backend } = await showArchive({
    Old: [{ subject: 'Seen', isRead: true }, { subject: 'Unseen' }],
    'Old/Deep': [{ subject: 'Invoice', textBody: 'for the lighthouse' }],
  });
  await page.getByRole('button', { name: 'Filter' }).click();
  await page.getByRole('menuitemradio', { name: 'Unread' }).click();
  await waitFor(subjects).toEqual(['Unseen']);
  // The next keys are meant for what the menu has changed.
  await expect.element(viewport()).toHaveFocus();
  await page.getByRole('button', { name: 'List options' }).click();
  await page.getByRole('menuitem', { name: 'Refresh' }).click();
  await expect.element(viewport()).toHaveFocus();

  const search = page.getByRole('textbox', { name: 'Search “Archive”' });
  // The text is only the beginning of `lighthouse`, so an incomplete word has to match as well.
  await search.fill('lightho');
  await waitFor(subjects).toEqual(['Invoice']);
  // Hits can come from different folders, so the row names the one that holds the mail.
  await expect.element(viewport().getByText('Deep')).toBeVisible();
  await search.fill('nowhere');
  await expect.element(page.getByText('No mail found')).toBeVisible();
  // Leaving the search returns to the folder with its filter still on: `Unseen` is listed and
  // `Seen` is not.
  await userEvent.keyboard('{Escape}');
  await waitFor(subjects).toEqual(['Unseen']);

  await page.getByRole('combobox', { name: 'Date' }).click();
  await page.getByTitle('Last 12 months').click();
  // The period is checked in the recorded requests, where `Last 12 months` appears as `360D`,
  // since the list of hits would not show which period was asked for.
  const requests = () => JSON.stringify(backend.callsOf('pstRequestClient.request'));
  await waitFor(requests).toContain('360D');
});

describe('writing from an imported mail', () => {
  const mei = 'mei.tanaka@northmere.example';
  // The user's own address is among the recipients, and a blind copy is included to prove that it
  // does not leak into an answer.
  const mail = {
    subject: 'Dredging',
    htmlBody: '<p>Depths near the lighthouse</p>',
    from: ann,
    to: [{ emailAddress: sampleEmail }, { name: 'Jonas', emailAddress: colleagueEmail }],
    cc: [{ emailAddress: mei }],
    bcc: [{ emailAddress: 'hidden@example.com' }],
  };

  // Resolves to a function instead of sending at once, so that a test can fill in the compose form
  // first, as the forward test does with its recipient.
  async function compose(command: string) {
    const { backend } = await showArchive({ Old: [mail] });
    await row('Dredging').click();
    await pane().getByRole('button', { name: command, exact: true }).click();
    await expect.element(page.getByRole('textbox', { name: 'Message body' })).toBeVisible();

    /** Sends the mail, and resolves to what the service has stored. */
    return async function send() {
      await page.getByRole('button', { name: 'Send', exact: true }).click();
      await expect.element(page.getByText('Mail sent')).toBeVisible();
      // Asks for one mail from the start of folder `1`. The notice that the mail was sent has
      // already appeared, so the first entry is taken to be that mail.
      const query = { query: JSON.stringify({ folderId: '1' }), offset: 0, length: 1 };
      const { dataList } = await backend.requestAs(sampleEmail, 'MailQueryMailList', query);
      const mailId = dataList[0]?.mailId ?? '';
      return (await backend.requestAs(sampleEmail, 'MailLoadMail', { mailId })).data;
    };
  }

  it('replies to the sender and all recipients but the blind copies', async () => {
    const send = await compose('Reply all');
    const sent = await send();
    // The original sender comes first, followed by the original recipients in their order, with
    // the user's own address kept. The copy stays a copy.
    expect(sent).toMatchObject({
      subject: 'Re: Dredging',
      to: [{ email: ann.emailAddress }, { email: sampleEmail }, { email: colleagueEmail }],
      cc: [{ email: mei }],
      body: expect.stringContaining('Depths near the lighthouse'),
    });
    // The blind copy must appear nowhere in the stored mail. The imported mail was given no date,
    // and that gap must not show up in the quoted text as a broken date or as the year 1970.
    expect(JSON.stringify(sent)).not.toMatch(/hidden@|Invalid Date|NaN|1970/);
  });

  it('forwards it', async () => {
    const send = await compose('Forward');
    // A forwarded mail starts without recipients, so one has to be entered before it can be sent.
    await page.getByRole('combobox', { name: 'To' }).fill(colleagueEmail);
    await userEvent.keyboard('{Enter}');
    const sent = await send();
    expect(sent).toMatchObject({
      subject: expect.stringMatching(/^Fwd?: Dredging$/i),
      to: [{ email: colleagueEmail }],
      body: expect.stringContaining('Depths near the lighthouse'),
    });
    expect(JSON.stringify(sent)).not.toMatch(/hidden@|Invalid Date|NaN|1970/);
  });
});

/**
 * A detail answer for the tests that replace the handler. They add their own `attachments` to it.
 */
const dredgingMail = {
  mailId: '1',
  folderId: '1',
  subject: 'Dredging',
  from: ann,
  sender: ann,
  toRecipients: [],
  ccRecipients: [],
  bccRecipients: [],
  replyTo: [],
  body: {},
};

it('forwards a mail once for an impatient user, who clicks again', async () => {
  const { backend, tabController } = await showArchive({ Old: [{ subject: 'Dredging' }] });
  const file = { kind: 'binary', size: 6, mimeType: 'text/plain', fileName: 'plan.txt', uri: 'a' };
  const detail = { ...dredgingMail, attachments: [file] };
  // Holds back the file's content until both clicks are done, so that the second one falls into
  // the time in which the first is still working.
  const { promise, resolve } = Promise.withResolvers<void>();
  backend.handle('pstRequestClient.request', async (key: string) => {
    // The detail is answered at once, and any other request, such as the one for the file, waits
    // for `resolve`.
    if (key === 'PSTMailboxGetMailDetail') return serializeResult(ok(detail));
    await promise;
    return serializeResult(ok(new Uint8Array(6)));
  });
  await row('Dredging').click();
  const forward = pane().getByRole('button', { name: 'Forward', exact: true });
  await forward.click();
  await forward.click();
  // Counted while the file is still held back, so the two clicks together may add just one tab to
  // this number.
  const tabCount = tabController.tabInfos.length;
  resolve();
  await expect.element(page.getByRole('textbox', { name: 'Message body' })).toBeVisible();
  expect(tabController.tabInfos).toHaveLength(tabCount + 1);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

it('forwards the attachments, and asks before it leaves one out', async () => {
  const { backend, tabController } = await showArchive({ Old: [{ subject: 'Dredging' }] });
  const file = { size: 6, mimeType: 'text/plain' };
  // One file can be read, one fails to load, and one is only a link. The last two have to be named
  // as missing.
  const detail = {
    ...dredgingMail,
    attachments: [
      { ...file, kind: 'binary', fileName: 'plan.txt', uri: 'file:plan' },
      { ...file, kind: 'binary', fileName: 'damaged.txt', uri: 'file:damaged' },
      { ...file, kind: 'webReference', fileName: 'survey.docx', url: 'https://drive.example/1' },
    ],
  };
  backend.handle('pstRequestClient.request', (key: string, { uri }: { uri?: string }) => {
    if (key === 'PSTMailboxGetMailDetail') return serializeResult(ok(detail));
    if (uri === 'file:plan') return serializeResult(ok(new Uint8Array(6)));
    // The failure is an error result and not a rejected promise, so the remaining attachments are
    // still gone through.
    return serializeResult(
      err({ code: GlobalErrCode.ATTACHMENT_DATA_NOT_FOUND_IN_DB, reason: '' }),
    );
  });
  await row('Dredging').click();
  const tabCount = tabController.tabInfos.length;
  await pane().getByRole('button', { name: 'Forward', exact: true }).click();
  const question = page.getByRole('dialog', { name: 'Continue without the missing files?' });
  await expect.element(question.getByText('damaged.txt, survey.docx')).toBeVisible();
  // No tab may open before the question is answered.
  expect(tabController.tabInfos).toHaveLength(tabCount);
  await question.getByRole('button', { name: 'Continue' }).click();
  await expect.element(page.getByRole('textbox', { name: 'Message body' })).toBeVisible();
  // The file that could be read is still attached after the others were left out.
  await expect.element(page.getByRole('tabpanel').getByText('plan.txt')).toBeVisible();
});

it('shows a mail without a sender, and replies to it without a recipient', async () => {
  await showArchive({ Old: [{ subject: 'Draft' }] });
  await row('Draft').click();
  await expect.element(pane().getByText('(no sender)')).toBeVisible();
  await pane().getByRole('button', { name: 'Reply', exact: true }).click();
  await expect.element(page.getByRole('textbox', { name: 'Message body' })).toBeVisible();
  // Sending is refused for want of a recipient, which shows that no empty or made-up one was
  // filled in for the absent sender.
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect.element(page.getByText('Add at least one recipient.')).toBeVisible();
});

it('reports a mail that does not load, and opens no reply to it', async () => {
  const { backend, tabController } = await showArchive({ Old: [{ subject: 'Lost' }] });
  // From here on every request to the imported mailbox fails, while the list of mails has already
  // been loaded.
  backend.handle('pstRequestClient.request', () => Promise.reject(new Error('gone')));
  const tabCount = tabController.tabInfos.length;
  await row('Lost').click();
  // The pane shows the code of the failed request, whereas the reply action below reports a code
  // of its own.
  await expect.element(pane().getByText(/REQUEST_CLIENT_PROXY_IPC_FAILED/)).toBeVisible();
  await pane().getByRole('button', { name: 'Reply', exact: true }).click();
  await expect.element(page.getByText(/MAIL_GET_MAIL_DETAIL_UNKNOWN_ERROR/)).toBeVisible();
  expect(tabController.tabInfos).toHaveLength(tabCount);
});

it('goes to the inbox when the mailbox is removed', async () => {
  const { history, remove } = await showArchive({ Old: [{ subject: 'Note' }] });
  await row('Note').click();
  await expect.element(pane().getByRole('heading', { name: 'Note' })).toBeVisible();
  // The mailbox is removed while one of its mails is open, so both the address and the folder tree
  // have to give way.
  await remove();
  await waitFor(() => history.location.pathname).toBe('/mail/inbox/all');
  await expect.element(page.getByRole('region', { name: 'Inbox', exact: true })).toBeVisible();
  await expect.element(page.getByRole('tree', { name: 'Archive' })).not.toBeInTheDocument();
});
