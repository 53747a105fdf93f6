import { haveClipboardAlone } from 'corvane-component/testing';
import { MailAttachmentType } from 'corvane-core-sdk';
import { sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderFeature } from 'corvane-testing/feature';
import { getI18n } from 'react-i18next';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FeatureSet } from '#web/hooks/index.ts';
import { copyReadAttachment } from '#web/modules/mail/index.ts';
import {
  CompactComposePage,
  openComposeTabFromDraft,
  openComposeTabV2,
  openForwardAsAttachmentComposeTab,
  openForwardComposeTab,
  openReplyComposeTab,
} from '../index.ts';
import {
  autoSaveUntil,
  bodyEditor,
  button,
  chooseOption,
  composePage,
  dialog,
  editorUnderTest,
  findDrafts,
  findMails,
  findReceived,
  getOpenComposer,
  jonas,
  loadSignatures,
  mei,
  openSignatures,
  poll,
  recipientInput,
  renderWindow,
  sendButton,
  startWriting,
  subject,
  subjectInput,
  whenBodyFocused,
} from '../testing/composeWindow.ts';

async function receiveFromJonas(fileNames: string[] = []) {
  const window = await renderWindow();
  const body = '<p>An earlier paragraph about the tide.</p>'.repeat(500);
  const mail = { email: sampleEmail, from: jonas, subject, body, fileNames };
  const mailId = await window.backend.control.receiveMail(mail);
  const request = { mailId, t: getI18n().t, useEnglishPrefix: false, formatTime: () => 'Monday' };
  return { ...window, deps: window.sdk, request };
}

it('returns the focus to beside the button that has opened a mail when that closes', async () => {
  const { closeComposeTab, whenClosed } = await renderWindow();
  const newMail = button('New mail').first();
  await newMail.click();
  await expect.element(recipientInput('To')).toHaveFocus();
  closeComposeTab();
  await whenClosed();
  // On the button, the space would open the next mail.
  await userEvent.keyboard(' {Tab}');
  await expect.element(newMail).toHaveFocus();
});

it('replies with a folded quote, the signature and a mention', async () => {
  const { backend, deps, request, composeTabs, whenClosed } = await receiveFromJonas();
  openReplyComposeTab(deps, { ...request, replyAll: false });
  openReplyComposeTab(deps, { ...request, replyAll: false });
  expect(composeTabs()).toHaveLength(1);
  await whenBodyFocused();
  if (!editorUnderTest.isClassic) {
    await expect.element(button('Show quoted text')).toBeVisible();
    expect(bodyEditor().element().textContent).not.toContain('earlier paragraph');
  }

  await userEvent.keyboard('Agreed, @mei.t');
  await page.getByRole('option', { name: /Mei Tanaka/ }).click();
  await sendButton().click();
  await whenClosed();

  const [reply] = await findMails(backend, { email: mei.email, about: `Re: ${subject}` });
  expect(reply?.to?.map(({ email }) => email)).toEqual([jonas.email, mei.email]);
  expect(reply?.body).toMatch(
    /Agreed,[\s\S]*@Mei Tanaka[\s\S]*corvane-signature[\s\S]*earlier par/,
  );
});

it('opens each ready answer once, also while another reply to the mail is open', async () => {
  const { deps, request, composeTabs } = await receiveFromJonas();
  const openReply = (content?: string) =>
    openReplyComposeTab(deps, {
      ...request,
      replyAll: false,
      initialBody: content === undefined ? undefined : { content, html: false },
    });
  openReply('Approved');
  openReply('Approved');
  openReply();
  expect(composeTabs()).toHaveLength(1);
  openReply('Declined');
  expect(composeTabs()).toHaveLength(2);
  await expect.element(bodyEditor()).toMatchTextContent(/^Declined/);
});

it.each([
  { state: 'is being sent', held: 'MailSendMail' as const, notice: undefined },
  { state: 'waits', held: '/attachment/uploadex' as const, notice: /attachments have uploaded/ },
])('opens another reply while the first one $state', async ({ held, notice }) => {
  const { backend, deps, request, composeTabs } = await receiveFromJonas();
  const openReply = () => openReplyComposeTab(deps, { ...request, replyAll: false });
  openReply();
  await whenBodyFocused();
  await backend.control.hold({ request: held });
  await userEvent.keyboard('Yes');
  getOpenComposer().appendAttachment(new File(['north pier'], 'map.txt'));
  // Only the click has rendered.
  (sendButton().element() as HTMLButtonElement).click();
  await Promise.resolve();
  if (notice) await expect.element(page.getByText(notice)).toBeVisible();
  openReply();
  await userEvent.keyboard('And bring the map');
  await backend.control.release({ request: held });
  await expect.element(bodyEditor()).toMatchTextContent(/^And bring the map/);
  await poll(composeTabs).toHaveLength(1);
});

it('says whom a mention adds to the recipients, and takes what is typed meanwhile', async () => {
  const { composer } = await startWriting('Hi @all sta');
  await expect.element(page.getByRole('option', { name: /All staff/ })).toBeVisible();
  await userEvent.keyboard('{Enter}please read');
  await expect.element(page.getByText('Added to the recipients: All staff')).toBeVisible();
  expect(bodyEditor().element().textContent).toMatch(/Hi\s+please read/);
  expect(composer.value.mailData.toRecipients).toHaveLength(2);
});

it('offers people to mention by their names, not by the domain that all share', async () => {
  await startWriting('Hi @me');
  await expect.element(page.getByRole('option').first()).toMatchTextContent(/^Mei Tanaka/);
  await expect.element(page.getByRole('option').nth(1)).toMatchTextContent(/^Carlos Mendes/);
});

it.each([
  { removed: ['Old.zip'], kept: ['New.zip'] },
  { removed: ['Old.zip', 'New.zip'], kept: [] },
])('forwards a mail without the links to $removed once they are removed', async (names) => {
  const { backend, sdk, whenClosed } = await renderWindow();
  const bigAttachList = ['Old.zip', 'New.zip'].map((fileName) => ({
    fileName,
    size: 5000,
    downloadUrl: `https://files.northmere.example/get?item=7&name=${fileName}`,
  }));
  const body = '<p>An earlier paragraph about the tide.</p>'.repeat(500);
  const mail = { from: jonas, to: [{ email: sampleEmail }], subject, html: true, body };
  const mailJsonData = JSON.stringify({ ...mail, bigAttachList });
  await backend.requestAs(jonas.email, 'MailSendMail', { mailJsonData });
  const mailId = (await findMails(backend))[0]?.mailId ?? '';
  const labels = { t: getI18n().t, useEnglishPrefix: false, formatTime: () => 'Monday' };
  openForwardComposeTab(sdk, { mailId, ...labels });

  for (const name of names.removed) {
    const card = composePage().getByRole('group', { name, exact: true });
    await card.hover();
    await card.getByRole('button', { name: 'Delete' }).click();
  }
  await bodyEditor().click();
  await userEvent.keyboard('{Control>}{End}{/Control}Regards');
  await recipientInput('To').fill(`${jonas.email},`);
  await sendButton().click();
  await button('Send anyway').click();
  await whenClosed();

  const [forwarded] = await findReceived(backend, `Fw: ${subject}`);
  const html = new DOMParser().parseFromString(forwarded?.body ?? '', 'text/html');
  expect(html.body.textContent).toContain('Regards');
  expect([...html.querySelectorAll('a')].map((link) => link.textContent)).toEqual(names.kept);
  expect(html.querySelectorAll('.__tervix__bigattach')).toHaveLength(names.kept.length);
});

it.each([
  ['Backspace', 'Berth', 0],
  ['Delete', 'Crane', 5],
])('joins the lines around links that are hidden, by %s beside %s', async (key, line, offset) => {
  const downloadUrl = 'https://files.northmere.example/get?item=7';
  const links = `<div class="__tervix__bigattach"><b>Large attachments</b><div><a href="${downloadUrl}">plan.zip</a></div></div>`;
  const content = `<div>Crane</div>${links}<div>Berth</div><div>Last</div>`;
  const type = MailAttachmentType.ForwardedBigAttachment;
  const attachments = [{ type, filename: 'plan.zip', size: 5, downloadUrl } as const];
  const { backend, whenClosed } = await startWriting('', {
    defaults: { body: { contentType: 'html', content }, attachments },
  });
  const body = bodyEditor().element() as HTMLElement;
  await poll(() => body.querySelector('a')?.checkVisibility()).toBe(false);
  const place = [...body.querySelectorAll('div')].find(({ textContent }) => textContent === line);
  body.ownerDocument.getSelection()?.collapse(place?.firstChild ?? null, offset);
  await userEvent.keyboard(`{${key}}, `);
  // biome-ignore lint/performance/useDomNodeTextContent: the hidden links don't count.
  await poll(() => body.innerText.trim().split(/\n+/)).toEqual(['Crane, Berth', 'Last']);
  await sendButton().click();
  await whenClosed();
  const [received] = await findReceived(backend);
  const html = new DOMParser().parseFromString(received?.body ?? '', 'text/html');
  html.querySelector('.__tervix__bigattach')?.remove();
  expect(html.body.textContent.trim()).toBe('Crane, BerthLast');
  expect(received?.body).toContain(downloadUrl);
});

it('still offers the original attachments when a reply is reopened from the drafts', async () => {
  const { deps, request, closeComposeTab, whenClosed } = await receiveFromJonas(['tides.txt']);
  openReplyComposeTab(deps, { ...request, replyAll: false });
  await expect.element(button('Add the original attachments')).toBeVisible();
  const saved = await getOpenComposer().saveDraft();
  if (saved.isErr()) throw new Error(saved.value.reason);
  closeComposeTab();
  await whenClosed();

  openComposeTabFromDraft(deps, saved.value.draftMailId);
  await button('Add the original attachments').click();
  await expect.element(composePage().getByText('tides.txt')).toBeVisible();
  await expect.element(button('Add the original attachments')).not.toBeInTheDocument();
});

it('starts a mail again that failed to load', async () => {
  const { backend, deps, request } = await receiveFromJonas();
  await backend.control.failNext({ request: 'MailForwardMail', failure: { status: 503 } });
  openForwardAsAttachmentComposeTab(deps, { type: 'mail', ids: [request.mailId] });
  await button('Retry').click();
  await expect.element(bodyEditor()).toBeVisible();
  expect(getOpenComposer().value.attachments).toHaveLength(1);
});

it('does not reopen an unused forward on Back, as its draft is gone', async () => {
  const { deps, request, history, composeTabs, closeComposeTab, whenClosed } =
    await receiveFromJonas();
  openForwardAsAttachmentComposeTab(deps, { type: 'mail', ids: [request.mailId] });
  await expect.element(bodyEditor()).toBeVisible();
  await poll(() => history.location.search).toContain('draftMailId');
  closeComposeTab();
  await whenClosed();
  history.go(-1);
  await poll(() => history.location.pathname).toContain('/mail');
  expect(composeTabs()).toEqual([]);
});

it('reminds of a forwarded attachment only if it was removed', async () => {
  const { backend, deps, request } = await receiveFromJonas(['tides.txt', 'crew.txt']);
  openForwardComposeTab(deps, request);
  await expect.element(bodyEditor()).toMatchTextContent('earlier paragraph');
  const composer = getOpenComposer();
  composer.setTo([jonas]);
  await autoSaveUntil(() => composer.value.draftInfo.lastSavedTime);
  composer.removeAttachment(composer.value.attachments[1]?.id ?? '');
  await sendButton().click();
  await expect.element(dialog().getByRole('list')).toHaveTextContent('crew.txt');
  await button('Send anyway').click();
  await poll(() => findReceived(backend, `Fw: ${subject}`)).toHaveLength(1);
});

it.each([
  ['One%0D%0ATwo%20%3Cann@hollin.example%3E', 'One\nTwo <ann@hollin.example>'],
  [
    '%3Cb%3EOne%3C/b%3E%3Cimg%20src=x%20onerror=alert(1)%3E',
    '<b>One</b><img src=x onerror=alert(1)>',
  ],
])('fills a mail from a mailto link with the body %s', async (body, shown) => {
  const link = `mailto:ann@hollin.example?to=bo@hollin.example&subject=R%26D&body=${body}`;
  await renderWindow({ url: `/compose?mailto=${encodeURIComponent(link)}` });
  await expect.element(subjectInput()).toHaveValue('R&D');
  const editor = bodyEditor().element() as HTMLElement;
  // biome-ignore lint/performance/useDomNodeTextContent: the rendered line breaks matter
  expect(editor.innerText.trim()).toBe(shown);
  expect(editor.querySelector('[onerror]')).toBeNull();
  expect(getOpenComposer().value.mailData.toRecipients).toEqual([
    { email: 'ann@hollin.example', name: 'ann' },
    { email: 'bo@hollin.example', name: 'bo' },
  ]);
});

it('opens an empty mail for a broken mailto link', async () => {
  await renderWindow({ url: `/compose?mailto=${encodeURIComponent('mailto:%E0%A4')}` });
  await expect.element(bodyEditor()).toBeVisible();
});

it('switches to plain text after asking, and sends the text as typed', async () => {
  const { backend, whenClosed } = await startWriting('{Control>}b{/Control}A < b{Enter}c', {
    defaults: { body: { contentType: 'html', content: '' } },
  });
  await chooseOption('Plain text');
  await button('Cancel').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(bodyEditor()).toHaveAttribute('contenteditable', 'true');

  await chooseOption('Plain text');
  await button('Use plain text').click();
  await expect.element(bodyEditor()).toHaveValue('A < b\nc\n');
  await expect.element(dialog()).not.toBeInTheDocument();
  await bodyEditor().fill('a < b\n<i>c</i>');
  await chooseOption('Plain text');
  await expect.element(bodyEditor()).toHaveTextContent('a < b<i>c</i>');
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await bodyEditor().fill('Just <text>');
  await sendButton().click();
  await whenClosed();
  expect(await findReceived(backend)).toMatchObject([{ html: false, body: 'Just <text>' }]);
});

it('inserts another signature, which counts as an edit', async () => {
  const { backend } = await startWriting('');
  await openSignatures();
  await page.getByRole('menuitem').first().click();
  await autoSaveUntil(async () => (await findDrafts(backend)).length);
  expect((await findDrafts(backend))[0]?.body?.match(/corvane-signature/g)).toHaveLength(2);
});

it('keeps a signature that loads slowly out of the sentence being written', async () => {
  const { backend, sdk } = await startWriting('');
  const signature = { subject: 'Nautical', content: 'Fair winds', isHtml: true };
  const defaults = { isNewDefault: false, isResponseDefault: false };
  unwrap(await sdk.settingsSDK.savePersonalSignature({ ...signature, ...defaults }));
  await backend.control.hold({ request: 'SettingGeneralGetSignatureExt' });
  await openSignatures();
  await page.getByRole('menuitem', { name: signature.subject }).click();
  await bodyEditor().click({ position: { x: 40, y: 20 } });
  await userEvent.keyboard('Once more');
  await backend.control.release({ request: 'SettingGeneralGetSignatureExt' });
  // The classic editor's toolbar has a button of this name, too.
  await button('Insert').filter({ hasText: 'Insert' }).click();
  await expect.element(bodyEditor()).toMatchTextContent(/Once more.*Fair winds/s);
});

it('shows the mail that a late signature belongs to, and drops the signature with it', async () => {
  const { backend, sdk, tabController, composeTabs } = await startWriting('');
  const defaults = { isNewDefault: false, isResponseDefault: false };
  for (const subject of ['Nautical', 'Formal']) {
    const signature = { subject, content: `${subject} regards`, isHtml: true };
    unwrap(await sdk.settingsSDK.savePersonalSignature({ ...signature, ...defaults }));
  }
  const insert = button('Insert').filter({ hasText: 'Insert' });
  const key = composeTabs()[0]?.key ?? '';

  async function chooseAndGoOn(name: string) {
    await backend.control.hold({ request: 'SettingGeneralGetSignatureExt' });
    await openSignatures();
    await page.getByRole('menuitem', { name }).click();
    await page.getByRole('tab').first().click();
    await backend.control.release({ request: 'SettingGeneralGetSignatureExt' });
    await expect.element(insert).toBeVisible();
  }
  await chooseAndGoOn('Nautical');
  await insert.click();
  expect(tabController.focusedTabKey).toBe(key);
  await whenBodyFocused();
  await expect.element(bodyEditor()).toMatchTextContent(/Nautical regards/);

  await chooseAndGoOn('Formal');
  tabController.remove(key, { force: true });
  await expect.element(insert).not.toBeInTheDocument();
});

it('leads with Tab from the subject into the text, past the files', async () => {
  const { composer } = await startWriting('');
  composer.appendAttachment(new File(['plan'], 'Plan.txt'));
  await expect.element(composePage().getByRole('group', { name: 'Plan.txt' })).toBeVisible();
  await subjectInput().click();
  const init = { key: 'Tab', isComposing: true, bubbles: true, cancelable: true };
  const isLeftToInputMethod = subjectInput()
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', init));
  expect(isLeftToInputMethod).toBe(true);
  await userEvent.keyboard('{Tab}Here is the plan.');
  await expect.element(bodyEditor()).toMatchTextContent('Here is the plan.');
});

it('starts above the signature with Tab from the subject, in a text that had no caret yet', async () => {
  const { deps, request } = await receiveFromJonas();
  await openForwardComposeTab(deps, request);
  await expect.element(bodyEditor()).toMatchTextContent(/Clara/);
  await subjectInput().click();
  await userEvent.keyboard('{Tab}For your records.');
  await expect.element(bodyEditor()).toMatchTextContent(/^\s*For your records\..*Clara/s);
});

it('goes on writing behind the text of a template, above the signature', async () => {
  await startWriting('');
  await expect.element(bodyEditor()).toMatchTextContent(/Clara/);
  await button('Templates').click();
  await page.getByRole('menuitem', { name: 'Thanks, will check' }).click();
  await expect.element(bodyEditor()).toMatchTextContent(/Thank you for your message/);
  await whenBodyFocused();
  await userEvent.keyboard(' More soon.');
  await expect.element(bodyEditor()).toMatchTextContent(/by tomorrow\. More soon\.\s*Kind regards/);
});

it('takes the recipients and the subject of a template back with its text', async () => {
  const { composer } = await startWriting('My offer', { defaults: { subject: 'Offer' } });
  const { toRecipients } = composer.value.mailData;
  await button('Templates').click();
  await page.getByRole('menuitem', { name: 'Berth request' }).click();
  await dialog().getByRole('button', { name: 'Apply' }).click();
  await expect.element(bodyEditor()).toMatchTextContent(/Please reserve a berth/);
  const applied = { subject: 'Berth request', toRecipients: [{ name: 'Daniel Osei' }] };
  expect(composer.value.mailData).toMatchObject(applied);
  await whenBodyFocused();
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(bodyEditor()).toMatchTextContent(/My offer/);
  expect(composer.value.mailData).toMatchObject({ subject: 'Offer', toRecipients });

  await userEvent.keyboard('{Control>}y{/Control}');
  await expect.element(bodyEditor()).toMatchTextContent(/Please reserve a berth/);
  expect(composer.value.mailData).toMatchObject(applied);
  composer.setTo([]);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(subjectInput()).toHaveValue('Offer');
  expect(composer.value.mailData.toRecipients).toEqual([]);
});

it('goes on writing after a click on a command of the page', async () => {
  const { backend } = await startWriting('First');
  await button('Save draft').click();
  await userEvent.keyboard(' and second');
  await poll(() => findDrafts(backend)).toHaveLength(1);
  await button('Attach').click();
  await page.getByRole('menuitem', { name: 'Files from Drive' }).click();
  await dialog().getByRole('checkbox', { name: 'Berth plan.csv' }).click();
  await dialog().getByRole('button', { name: 'OK' }).click();
  await whenBodyFocused();
  await userEvent.keyboard(' and third');
  await expect.element(bodyEditor()).toMatchTextContent('First and second and third');
});

it('goes on writing where the caret was after each choice for the mail', async () => {
  const { composer } = await startWriting('Dear{Enter}Jonas{Home}');
  const openSenders = () =>
    composePage()
      .getByRole('button', { name: /^From Clara .*@/ })
      .click();
  await openSenders();
  await page.getByRole('menuitem', { name: /operations@/ }).click();
  await userEvent.keyboard('a ');
  await openSenders();
  await userEvent.keyboard('{Escape}b ');
  await button('Choose recipients').click();
  const search = dialog().getByRole('combobox').first();
  await expect.element(search).toHaveFocus();
  await dialog().getByRole('button', { name: 'Remove' }).click();
  await userEvent.keyboard('Mei');
  await expect.element(search).toHaveValue('Mei');
  await dialog().getByRole('button', { name: 'Cancel' }).click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await userEvent.keyboard('c ');
  await chooseOption('High priority');
  await userEvent.keyboard('d ');
  await expect.element(page.getByRole('group', { name: 'Options' })).not.toBeInTheDocument();
  expect(composer.value.mailData).toMatchObject({ highPriority: true });
  expect(composer.value.mailData.from?.email).toMatch(/^operations@/);

  await chooseOption('Plain text');
  await button('Use plain text').click();
  await expect.element(bodyEditor()).toHaveValue(expect.stringMatching(/Dear\s+a b c d Jonas/i));
  await whenBodyFocused();
  await userEvent.keyboard('e ');
  await chooseOption('Plain text');
  await expect.element(bodyEditor()).toHaveAttribute('contenteditable', 'true');
  await whenBodyFocused();
  await userEvent.keyboard('f ');
  await expect.element(bodyEditor()).toMatchTextContent(/^Dear\s*a b c d e f Jonas/i);
});

it('goes on writing above a signature that is chosen', async () => {
  await startWriting('{Control>}a{/Control}{Delete}Dear Jonas');
  const read = () => bodyEditor().element().textContent?.replace(/\s/g, '');
  await openSignatures();
  await page.getByRole('menuitem').first().click();
  await poll(read).toMatch(/^DearJonasKindregards,Clara/);
  await userEvent.keyboard(',{Enter}yes');
  await poll(read).toMatch(/^DearJonas,yesKindregards,Clara/);
  for (let step = 0; step < 5 && read()?.includes('Clara'); step += 1) {
    await userEvent.keyboard('{Control>}z{/Control}');
  }
  await userEvent.keyboard('!');
  await poll(read).toBe('DearJonas!');
});

it('keeps a selected text when a signature is chosen', async () => {
  await startWriting('Dear Jonas{Control>}a{/Control}');
  await openSignatures();
  await page.getByRole('menuitem').first().click();
  await expect.element(bodyEditor()).toMatchTextContent(/^Dear Jonas.*Clara.*Clara/s);
});

it.each(['', 'Dear Jonas'])(
  'leaves a line free between "%s" and a chosen signature',
  async (text) => {
    await startWriting(`{Control>}a{/Control}{Delete}${text}`);
    await openSignatures();
    await page.getByRole('menuitem').first().click();
    await expect.element(bodyEditor()).toMatchTextContent(/Clara/);
    await userEvent.keyboard(', yes');
    await expect.element(bodyEditor()).toMatchTextContent(new RegExp(`^${text}, yes`));
    const signature = bodyEditor().element().querySelector('.corvane-signature');
    expect(signature?.previousElementSibling?.textContent?.trim()).toBe('');
  },
);

it('shows the place of the caret after a change to plain text, and back', async () => {
  const lines = Array.from({ length: 90 }, (_, line) => `<div>Line ${line}</div>`).join('');
  const body = { contentType: 'html', content: lines } as const;
  await startWriting('{Control>}{End}{/Control}', { defaults: { body } });
  const isEndShown = () => {
    const { ownerDocument: doc, lastElementChild } = bodyEditor().element();
    const { bottom } = (lastElementChild ?? bodyEditor().element()).getBoundingClientRect();
    return bottom <= (doc.defaultView?.innerHeight ?? 0);
  };
  const readType = () => getOpenComposer().value.mailData.body.contentType;
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await poll(readType).toBe('text');
  await poll(isEndShown).toBe(true);
  await chooseOption('Plain text');
  await poll(readType).toBe('html');
  await poll(isEndShown).toBe(true);
});

it.each([
  ['two clicks behind a line', 'dblClick', 200, 'x', 'one\ntwox\nthree'],
  ['three clicks on a line', 'tripleClick', 20, 'x', 'one\nx\nthree'],
  ['three clicks on a line', 'tripleClick', 20, '{Delete}', 'one\nthree'],
] as const)('joins no lines of plain text after %s', async (_, click, x, keys, expected) => {
  const body = { contentType: 'text', content: 'one\ntwo\nthree' } as const;
  await startWriting('', { defaults: { body } });
  await userEvent[click](bodyEditor(), { position: { x, y: 44 } });
  await userEvent.keyboard(keys);
  await expect.element(bodyEditor()).toHaveValue(expected);
});

it('goes on behind a space after a change from plain text', async () => {
  const body = { contentType: 'text', content: '' } as const;
  await startWriting('Hello {Enter}Jonas{ArrowUp}{End}', { defaults: { body } });
  await chooseOption('Plain text');
  await expect.element(bodyEditor()).toHaveAttribute('contenteditable', 'true');
  await whenBodyFocused();
  await userEvent.keyboard('dear');
  await expect.element(bodyEditor()).toMatchTextContent(/^Hello dearJonas/);
});

it('keeps indented lines of plain text, also after more Undo than there is to undo', async () => {
  const body = { contentType: 'text', content: '' } as const;
  await startWriting(' One{Enter}  Two', { defaults: { body } });
  await chooseOption('Plain text');
  await expect.element(bodyEditor()).toHaveAttribute('contenteditable', 'true');
  await whenBodyFocused();
  const readText = () => bodyEditor().element().textContent.replaceAll('\u00a0', ' ');
  await userEvent.keyboard(' Three');
  expect(readText()).toBe(' One  Two Three');
  await userEvent.keyboard('{Control>}zzz{/Control}');
  await poll(readText).toBe(' One  Two');
});

it('goes on in the subject when the mail becomes plain text from there', async () => {
  await startWriting('One');
  await subjectInput().click();
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await poll(() => getOpenComposer().value.mailData.body.contentType).toBe('text');
  await expect.element(subjectInput()).toHaveFocus();
  await userEvent.keyboard('{End}, 9:00');
  await expect.element(subjectInput()).toHaveValue(`${subject}, 9:00`);
});

it('goes on where the subject is clicked, also above its letters', async () => {
  await startWriting('One');
  await subjectInput().click({ position: { x: 400, y: 10 } });
  await userEvent.keyboard(', 9:00');
  await expect.element(subjectInput()).toHaveValue(`${subject}, 9:00`);
});

it('undoes in the subject what was typed there, and leaves the text alone', async () => {
  await startWriting('One');
  await subjectInput().click();
  await userEvent.keyboard('{End}!');
  for (let step = 0; step < 3; step += 1) await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(subjectInput()).toHaveValue(subject);
  await expect.element(subjectInput()).toHaveFocus();
  await expect.element(bodyEditor()).toMatchTextContent(/^One/);
  await userEvent.keyboard('{Control>}y{/Control}');
  await expect.element(subjectInput()).toHaveValue(`${subject}!`);
});

it('takes back no plain text from another field, nor anything from a question or another tab', async () => {
  const { sdk, tabController, composeTabs } = await startWriting('One');
  const undo = () => userEvent.keyboard('{Control>}zz{/Control}');
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await poll(() => getOpenComposer().value.mailData.body.contentType).toBe('text');
  await whenBodyFocused();
  await userEvent.keyboard(' two');
  await subjectInput().click();
  await undo();
  await expect.element(subjectInput()).toHaveFocus();
  await expect.element(bodyEditor()).toHaveValue(expect.stringMatching(/^One two\s/));

  await userEvent.keyboard('{End}!{Control>}{Enter}{/Control}');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await undo();
  await userEvent.keyboard('{Escape}');
  await expect.element(subjectInput()).toHaveValue(`${subject}!`);

  const composer = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject: 'Berth 13' });
  openComposeTabV2({ accountId: sdk.accountId, composer });
  await expect.element(subjectInput()).toHaveValue('Berth 13');
  await subjectInput().click();
  await undo();
  tabController.focus(composeTabs()[0]?.key ?? '');
  await expect.element(subjectInput()).toHaveValue(`${subject}!`);
  await bodyEditor().click({ position: { x: 40, y: 20 } });
  await expect.element(bodyEditor()).toHaveValue(expect.stringMatching(/^One two\s/));
});

it('brings back deleted plain text after a correction in the subject', async () => {
  await startWriting('One');
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await poll(() => getOpenComposer().value.mailData.body.contentType).toBe('text');
  await whenBodyFocused();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await expect.element(bodyEditor()).toHaveValue('');
  await subjectInput().click();
  await userEvent.keyboard('{End}!');
  for (let step = 0; step < 2; step += 1) {
    await bodyEditor().click();
    await userEvent.keyboard('{Control>}z{/Control}');
  }
  await expect.element(bodyEditor()).toHaveValue(expect.stringMatching(/^One/));
});

it('goes on writing in each mail after a change of tabs', async () => {
  const { sdk, tabController, composeTabs } = await startWriting('a');
  const composer = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject: 'Berth 13' });
  openComposeTabV2({ accountId: sdk.accountId, composer });
  await userEvent.keyboard('b');
  const [first = '', second = ''] = composeTabs().map(({ key }) => key);
  for (const key of [first, second, first]) {
    tabController.focus(key);
    await userEvent.keyboard(key === first ? 'a' : 'b');
  }
  await expect.element(bodyEditor()).toMatchTextContent(/^aaa[^a]/);
  tabController.focus(second);
  await expect.element(bodyEditor()).toMatchTextContent(/^bb[^b]/);
});

it('goes on writing in plain text before there is a recipient', async () => {
  const { sdk } = await renderWindow();
  const composer = sdk.mailSDK.createComposeNewMailRM({});
  openComposeTabV2({ accountId: sdk.accountId, composer });
  await expect.element(recipientInput('To')).toHaveFocus();
  await subjectInput().click();
  await userEvent.keyboard('{Tab}');
  await whenBodyFocused();
  await userEvent.keyboard('One ');
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await userEvent.keyboard('two ');
  await expect.element(bodyEditor()).toHaveValue(expect.stringMatching(/^One\stwo\s/));
});

it('leaves the focus to the field that is clicked while a list of the options is open', async () => {
  await startWriting('One ');
  await composePage().getByRole('button', { name: 'Options' }).click();
  await page.getByRole('group', { name: 'Options' }).getByRole('combobox').click();
  await expect.element(page.getByRole('listbox')).toBeInTheDocument();
  await subjectInput().click();
  await expect.element(page.getByRole('group', { name: 'Options' })).not.toBeInTheDocument();
  await userEvent.keyboard('{End}, 9:00');
  await expect.element(subjectInput()).toHaveValue(`${subject}, 9:00`);
});

it('goes on writing after a file was removed', async () => {
  const { composer } = await startWriting('First');
  composer.appendAttachment(new File(['plan'], 'Plan.txt'));
  await composePage()
    .getByRole('group', { name: 'Plan.txt' })
    .getByRole('button', { name: 'Delete' })
    .click();
  await userEvent.keyboard(' and second');
  await expect.element(bodyEditor()).toMatchTextContent('First and second');
  expect(composer.value.attachments).toEqual([]);
});

it('attaches pasted documents and inserts all pasted pictures', async () => {
  const { composer } = await startWriting('');
  const clipboardData = new DataTransfer();
  for (const width of [20, 40]) {
    const picture = new OffscreenCanvas(width, 20);
    picture.getContext('2d')?.fillRect(0, 0, width, 20);
    const content = await picture.convertToBlob();
    clipboardData.items.add(new File([content], `${width}.png`, { type: 'image/png' }));
  }
  clipboardData.items.add(new File(['x'], 'notes.txt', { type: 'text/plain' }));
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  bodyEditor().element().dispatchEvent(paste);
  await expect.poll(() => bodyEditor().element().querySelectorAll('img').length).toBe(2);
  expect(composer.value.attachments.map(({ filename }) => filename)).toEqual(['notes.txt']);
});

it('sends the upload of a pasted picture, also after an undo has brought its data back', async () => {
  const { backend, whenClosed } = await startWriting('See');
  const picture = new OffscreenCanvas(40, 20);
  picture.getContext('2d')?.fillRect(0, 0, 40, 20);
  const clipboardData = new DataTransfer();
  const file = new File([await picture.convertToBlob()], 'a.png', { type: 'image/png' });
  clipboardData.items.add(file);
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  bodyEditor().element().dispatchEvent(paste);
  const source = () => bodyEditor().element().querySelector('img')?.src;
  await expect.poll(source).toContain('/attachment/downloadex');
  await userEvent.keyboard('x{Control>}z{/Control}');
  await expect.poll(source).toContain('/attachment/downloadex');
  await sendButton().click();
  await whenClosed();
  expect((await findReceived(backend))[0]?.body).not.toContain('data:image');
});

describe('on the clipboard', () => {
  haveClipboardAlone();

  it('replaces one line of plain text by another, each selected by three clicks', async () => {
    const body = { contentType: 'text', content: 'one\ntwo\nthree' } as const;
    await startWriting('', { defaults: { body } });
    await userEvent.tripleClick(bodyEditor(), { position: { x: 20, y: 44 } });
    await userEvent.keyboard('{Control>}c{/Control}');
    await userEvent.tripleClick(bodyEditor(), { position: { x: 20, y: 23 } });
    await userEvent.keyboard('{Control>}v{/Control}');
    await expect.element(bodyEditor()).toHaveValue('two\ntwo\nthree');
  });

  it('attaches an attachment that was copied from a mail', async () => {
    const { backend, sdk, whenClosed } = await startWriting('See');
    const source = { email: sampleEmail, from: jonas, subject: 'Tides', fileNames: ['tides.txt'] };
    await backend.control.receiveMail(source);
    const attachment = (await findMails(backend, { about: 'Tides' }))[0]?.attachList?.[0];
    if (!attachment) throw new Error('The mail has no attachment.');
    const account = { accountId: sdk.accountId, apiOrigin: sdk.accountEndpoint.apiOrigin };
    // Copying needs a recent key press.
    await userEvent.keyboard(':');
    copyReadAttachment(document, account, attachment);
    await userEvent.paste();
    await sendButton().click();
    await whenClosed();
    const [received] = await findReceived(backend);
    expect(received?.attachList).toMatchObject([{ fileName: 'tides.txt' }]);
    expect(received?.body).not.toContain('tides.txt');
  });
});

it('sends from the chosen address with the chosen options', async () => {
  const { backend, whenClosed } = await startWriting('Hello');
  await composePage()
    .getByRole('button', { name: /Clara Whitfield/ })
    .click();
  await page.getByRole('menuitem', { name: /Mei Tanaka/ }).click();
  await chooseOption('High priority');
  await expect
    .element(page.getByRole('list', { name: 'Options in use' }))
    .toHaveTextContent('High priority');
  await sendButton().click();
  await whenClosed();
  expect(await findReceived(backend)).toMatchObject([
    { from: { email: mei.email }, highPriority: true },
  ]);
});

it('asks for the password of a reopened confidential draft again', async () => {
  const { backend, sdk, closeComposeTab, whenClosed } = await startWriting('Secret');
  await chooseOption('Confidential mail');
  await page.getByText('Require a password to open').click();
  const password = page.getByLabelText('Password', { exact: true });
  await expect.element(password).toHaveFocus();
  await userEvent.keyboard('short{Enter}');
  await expect.element(password).toBeInvalid();
  await userEvent.keyboard('er-one{Enter}');
  const banner = page.getByRole('group', { name: 'Confidential' });
  await expect.element(banner).toMatchTextContent('Password protected');
  await autoSaveUntil(() => page.getByText(/^Draft saved/).query());
  closeComposeTab();

  openComposeTabFromDraft(sdk, (await findDrafts(backend))[0]?.mailId ?? '');
  await expect.element(banner).toMatchTextContent('Enter the password again');
  await sendButton().click();
  await password.fill('second-try');
  await button('OK').click();
  await whenClosed();
  const [received] = await findReceived(backend);
  expect(received).toBeDefined();
  expect(received?.body ?? '').not.toContain('Secret');
});

it('refuses to reply with the attachments of a confidential mail, and closes', async () => {
  const { backend, sdk, whenClosed } = await renderWindow();
  const [mail] = await findMails(backend, { about: 'Confidential: salary review, second round' });
  const labels = { t: getI18n().t, useEnglishPrefix: false, formatTime: String };
  const mailId = mail?.mailId ?? '';
  openReplyComposeTab(sdk, { ...labels, mailId, replyAll: true, withAttachments: true });
  await expect.element(dialog()).toMatchTextContent("a reply can't include its attachments");
  await button('OK').click();
  await whenClosed();
});

describe('S/MIME', () => {
  const getSentConfig = ({ callsOf }: { callsOf: (path: string) => (readonly unknown[])[] }) =>
    /"smimeConfig":(\{.*?\})/.exec(
      JSON.stringify(callsOf('requestClient.request')).replaceAll('\\', ''),
    )?.[1];

  it('encrypts and signs when everybody has a certificate, also after the draft was reopened', async () => {
    const { backend, sdk, closeComposeTab, whenClosed } = await startWriting('Hello');
    await chooseOption('Encrypt with S/MIME');
    await autoSaveUntil(() => page.getByText(/^Draft saved/).query());
    closeComposeTab();
    openComposeTabFromDraft(sdk, (await findDrafts(backend))[0]?.mailId ?? '');
    await expect.element(page.getByText('Encrypt with S/MIME')).toBeVisible();
    await sendButton().click();
    await whenClosed();
    expect(getSentConfig(backend)).toBe('{"signatureEnabled":true,"encryptEnabled":true}');
  });

  it.each([500, 503])('asks before sending when a %d keeps the settings for it', async (status) => {
    const { backend, composer } = await startWriting('Hello');
    const failure = { status };
    await backend.control.failNext({ request: 'SettingGetSMIMEConfig', failure, times: 50 });
    composer.setFrom({ email: 'operations@northmere.example', name: '' });
    await sendButton().click();
    await expect.element(dialog()).toMatchTextContent(/encryption settings couldn't be read/);
    await button('Cancel').click();
    expect(await findReceived(backend)).toEqual([]);
  });

  it.each(['cutConnection', { status: 503 }] as const)(
    'reports an outage (%j), not the settings that it keeps from being read',
    async (failure) => {
      const { backend, composer } = await startWriting('Hello');
      await backend.control.failEach({ failure, times: 50 });
      composer.setFrom({ email: 'operations@northmere.example', name: '' });
      await sendButton().click();
      await expect.element(dialog()).toMatchTextContent(/mail service can't be reached/);
      await button('OK').click();
      await backend.control.reset({});
      expect(await findReceived(backend)).toEqual([]);
    },
  );

  it('says that a signature is worth nothing from an address without a certificate', async () => {
    const { composer } = await startWriting('Hello');
    await chooseOption('Sign with S/MIME');
    composer.setFrom({ email: 'operations@northmere.example', name: '' });
    const warning = page.getByText(/can't verify your signature.*operations@northmere.example$/);
    await expect.element(warning).toBeVisible();
    composer.setFrom({ email: sampleEmail, name: '' });
    await expect.element(warning).not.toBeInTheDocument();
  });

  it('asks before sending unencrypted to somebody without one', async () => {
    const defaults = { cc: [{ email: 'ann@hollin.example', name: '' }] };
    const { backend, whenClosed } = await startWriting('Hello', { defaults });
    await chooseOption('Encrypt with S/MIME');
    await expect
      .element(page.getByText(/No certificate was found for ann@hollin.example$/))
      .toBeVisible();
    await sendButton().click();
    await button('Cancel').click();
    await expect.element(dialog()).not.toBeInTheDocument();
    expect(await findReceived(backend)).toEqual([]);

    await sendButton().click();
    await button('Send unencrypted').click();
    await whenClosed();
    expect(getSentConfig(backend)).toBe('{"signatureEnabled":true,"encryptEnabled":false}');
  });
});

describe('the compact page', () => {
  async function renderCompact(features: Partial<FeatureSet>) {
    const feature = await renderFeature(null, { features });
    await loadSignatures(feature.sdk);
    const composer = feature.sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject });
    feature.rerender(
      <div style={{ width: 560, height: 600 }}>
        <CompactComposePage composer={composer} onClose={() => undefined} />
      </div>,
    );
    return { ...feature, composer };
  }

  it('empties Bcc when it is hidden, and reaches signatures in the folded toolbar', async () => {
    const { composer } = await renderCompact({});
    await whenBodyFocused();
    composer.setBcc([mei]);
    await expect.element(button('Bcc')).toHaveAttribute('aria-expanded', 'true');
    await button('Bcc').click();
    expect(composer.value.mailData.bccRecipients).toEqual([]);

    await openSignatures();
    await page.getByRole('menuitem').first().click();
    const countSignatures = () =>
      bodyEditor().element().querySelectorAll('.corvane-signature').length;
    await poll(countSignatures).toBe(2);
  });

  it('leaves Bcc empty when its mail group expands after it was hidden', async () => {
    const { backend, sdk, composer } = await renderCompact({});
    await whenBodyFocused();
    const address = 'quay4@northmere.example';
    composer.setBcc([{ email: address, name: '' }]);
    const members = { request: 'MailGroupGetMailGroupMembers' } as const;
    await backend.control.hold(members);
    await button('Replace the group with its members').click();
    await button('Bcc').click();
    await backend.control.release(members);
    await sdk.peopleSDK.getMailGroupMembers({ address, offset: 0, length: 1 });
    expect(composer.value.mailData.bccRecipients).toEqual([]);
  });

  it('shows the meeting that a mail is about', async () => {
    const { composer } = await renderCompact({});
    await whenBodyFocused();
    const at = (hr: number) => ({ y: 2031, m: 3, d: 14, hr });
    const time = { start: at(10), end: at(11), timeZone: { id: 'UTC', offset: 0 } };
    composer.setCalendar({ method: 'REQUEST', event: { time, location: '' } });
    const card = page.getByRole('group', { name: 'Event' });
    await expect.element(card).toMatchTextContent(/Berth 12 on Friday.*2031.*No location/);
  });

  it('starts nothing until the editor is decided', async () => {
    const { composer } = await renderCompact({ editorSelectionResolved: false });
    await expect.element(page.getByTestId('compose-editor-initializing')).toBeVisible();
    expect(composer.isInitialized).toBe(false);
  });

  it("passes an extension's ticked option to it, and its headers and tracking to the service", async () => {
    const { backend } = await renderCompact({
      showMailTracking: true,
      extensionComposeOptions: [
        { extensionId: 'mark', options: [{ type: 'checkbox', key: 'on', label: 'Watermark' }] },
      ],
      getOnBeforeSendMailFn:
        () =>
        async ({ composeOptions }) => ({
          canSend: true,
          extendHeaders: { 'x-mark': String(composeOptions.mark?.on) },
        }),
    });
    await whenBodyFocused();
    await chooseOption('Watermark');
    await page.getByText('Track when it is opened').click();
    await sendButton().click();
    await poll(() => findReceived(backend)).toHaveLength(1);
    const requests = JSON.stringify(backend.callsOf('requestClient.request')).replaceAll('\\', '');
    expect(requests).toContain('"x-mark":"true"');
    expect(requests).toContain('"foreign-track":"1"');
  });

  it("attaches files of an extension's application", async () => {
    const file = { appId: 'plans', filename: 'Quay plan', size: 5, payload: '{"id":7}' };
    const { composer } = await renderCompact({
      externalAttachmentApi: [
        {
          appId: 'plans',
          getAddEntranceInfo: () => ({ label: 'Harbour plans' }),
          select: async () => [{ ...file, type: MailAttachmentType.ExternalAttachment, id: '' }],
          render: { getListLabel: () => 'Plans', getTag: () => 'Plan', onAccess: () => ({}) },
        },
      ],
    });
    await whenBodyFocused();
    await button('Attach').click();
    await page.getByRole('menuitem', { name: 'Harbour plans' }).click();
    const card = composePage().getByRole('group', { name: 'Quay plan', exact: true });
    await expect.element(card.getByText(/ · Plan$/)).toBeVisible();
    expect(composer.value.attachments).toMatchObject([{ payload: file, status: 'SUCCESSFUL' }]);
  });
});
