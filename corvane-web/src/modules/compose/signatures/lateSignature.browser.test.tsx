/*
 * Browser tests for a default signature that arrives after the mail was opened. The window tests
 * hold the backend's signature request, open a mail, and release the request at a chosen moment to
 * see where the signature lands, what undo does with it, or that it stays out. They follow the
 * outcome through the editor's text and the isSignatureSettled flag in the page memory. The table
 * at the end needs no window: it calls findMissingSignature on small HTML bodies.
 */
import { connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { getI18n } from 'react-i18next';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { inputMethod } from '#web/modules/editor/testing/renderEditor.tsx';
import { getPageMemory } from '../composer/pageMemory.ts';
import { openComposeTabV2, openForwardComposeTab, openReplyComposeTab } from '../index.ts';
import {
  bodyEditor,
  button,
  chooseOption,
  dialog,
  editorUnderTest,
  findReceived,
  getOpenComposer,
  jonas,
  openSignatures,
  poll,
  recipientInput,
  sendButton,
  subject,
  subjectInput,
  whenBodyFocused,
} from '../testing/composeWindow.ts';
import { findMissingSignature } from './findMissingSignature.ts';

const request = 'SettingGeneralGetSignatureExt';

/** The first start on a slow connection: no signature was ever loaded on this computer. */
async function startSlowly() {
  const backend = await connectTestBackend();
  // The hold has to be in place before the window renders, or the signature could load first and
  // wouldn't be late.
  await backend.control.hold({ request });
  const window = await renderMainWindow({ backend });
  return { ...window, release: () => backend.control.release({ request }) };
}

async function startMail() {
  const window = await startSlowly();
  const { accountId, mailSDK } = window.sdk;
  openComposeTabV2({
    accountId,
    composer: mailSDK.createComposeNewMailRM({ to: [jonas], subject }),
  });
  await whenBodyFocused();
  // Makes sure that the mail did start without a signature. One that was there from the beginning
  // would otherwise pass for a late one.
  await expect.element(bodyEditor()).not.toMatchTextContent(/Kind regards/);
  return window;
}

/**
 * Waits for the flag that ends the loop in useLateSignature. Tests that expect no new text need
 * it, since they would otherwise look before the signature had its turn.
 */
const whenSettled = () =>
  poll(() => getPageMemory(getOpenComposer()).isSignatureSettled).toBe(true);

const undo = () => userEvent.keyboard('{Control>}z{/Control}');

it('comes into an untouched mail as if it had been there', async () => {
  const { release } = await startMail();
  await release();
  await expect.element(bodyEditor()).toMatchTextContent(/^Kind regards,Clara/);
  // An insertion that the user had no part in must not make the mail count as edited.
  expect(getOpenComposer().hasUnsavedChanges()).toBe(false);
  // There is nothing of the user's to undo yet, so the signature has to survive this, as the text
  // after the typing shows.
  await undo();
  await userEvent.keyboard('Dear Jonas');
  await expect.element(bodyEditor()).toMatchTextContent(/^Dear JonasKind regards,Clara/);
  // These undos take back the greeting, and the signature still stays.
  for (let step = 0; step < 4; step += 1) await undo();
  await expect.element(bodyEditor()).toMatchTextContent(/^Kind regards,Clara/);
});

it('comes below what was typed, which goes on where the caret is', async () => {
  const { backend, release } = await startMail();
  // The last two keys put the caret at the end of the first line, above where the signature will
  // come. The typing after the release then shows that the insertion hasn't moved it.
  await userEvent.keyboard('Dear Jonas,{Enter}See you{ArrowUp}{End}');
  await release();
  await expect.element(bodyEditor()).toMatchTextContent(/^Dear Jonas,See youKind regards,Clara/);
  await userEvent.keyboard(' hello');
  await expect
    .element(bodyEditor())
    .toMatchTextContent(/^Dear Jonas, helloSee youKind regards,Clara/);
  // The first undo takes back only the typed word, and the second one the signature, which is a
  // step of its own.
  await undo();
  await expect.element(bodyEditor()).toMatchTextContent(/^Dear Jonas,See youKind regards,Clara/);
  await undo();
  await expect.element(bodyEditor()).toMatchTextContent(/^Dear Jonas,See you$/);
  // Redo brings the signature back, so that the mail is sent with it.
  await userEvent.keyboard('{Control>}y{/Control}');
  await sendButton().click();
  await poll(async () => (await findReceived(backend))[0]?.body).toMatch(
    /Dear Jonas,.*See you.*corvane-signature.*Clara/s,
  );
});

// Each row leaves something open at the release: a list of people for a mention, or bold that is
// switched on but has no text yet. The remaining keys work only if the insertion hasn't ended that
// state. The pattern for bold allows a zero-width space before the text.
it.each([
  ['a mention', 'Hi @mei.t', '{Enter}ok', /Mei Tanaka.*ok.*corvane-signature/],
  ['bold text', 'One {Control>}b{/Control}', 'two', /<b>\u200b?two.*corvane-signature/],
])('leaves %s to the user who has begun it', async (_, begun, rest, html) => {
  const { release } = await startMail();
  await userEvent.keyboard(begun);
  // The list has to be open before the release, and Enter later picks from it.
  if (begun.includes('@')) await expect.element(page.getByRole('option').first()).toBeVisible();
  await release();
  await whenSettled();
  await userEvent.keyboard(rest);
  await poll(() => bodyEditor().element().innerHTML).toMatch(html);
});

it('gives way to another one that the user has chosen', async () => {
  const { sdk, release } = await startMail();
  const signature = { subject: 'Nautical', content: 'Fair winds', isHtml: true };
  // As it is no default, this signature can only get into the mail through the menu.
  const defaults = { isNewDefault: false, isResponseDefault: false };
  unwrap(await sdk.settingsSDK.savePersonalSignature({ ...signature, ...defaults }));
  await openSignatures();
  await page.getByRole('menuitem', { name: signature.subject }).click();
  await release();
  await expect.element(bodyEditor()).toMatchTextContent(/^Fair winds$/);
  await whenSettled();
  // Checked again once settled, because the first match may have come before the late signature
  // had its turn.
  await expect.element(bodyEditor()).toMatchTextContent(/^Fair winds$/);
});

/**
 * The two editors keep the HTML source in different menus, so the path to it depends on which one
 * is under test.
 */
async function openSource() {
  if (editorUnderTest.isClassic) {
    await button('Insert').click();
    await button('Insert more').click();
    await page.getByText('HTML source').click();
  } else {
    const toolbar = page.getByRole('toolbar', { name: 'Formatting' });
    await toolbar.getByRole('button', { name: /^More/ }).click();
    await button('HTML source').click();
  }
}

const readText = () => (bodyEditor().element() as HTMLElement).textContent ?? '';
/**
 * One occurrence splits the text into two parts, which gives 1. A signature inserted twice would
 * give 2.
 */
const countSignatures = () => readText().split('Clara').length - 1;

it('waits while the user has just undone something, and comes once they go on', async () => {
  const { release } = await startMail();
  // The undo leaves a step that can be redone. An insertion at this point would be a new edit and
  // could cost the user that step, so the redo after the release must still bring the word back.
  await userEvent.keyboard('Hello{Control>}z{/Control}');
  await release();
  await userEvent.keyboard('{Control>}y{/Control}');
  await expect.element(bodyEditor()).toMatchTextContent(/Hello/);
  // Typing on ends the wait, and the signature then comes below the finished line.
  await userEvent.keyboard(' Jonas');
  await expect.element(bodyEditor()).toMatchTextContent(/^Hello JonasKind regards,Clara/);
  expect(countSignatures()).toBe(1);
});

it('comes into the HTML source while that is open', async () => {
  const { release } = await startMail();
  await userEvent.keyboard('Hello');
  await openSource();
  await release();
  const source = page.getByRole('textbox', { name: 'HTML source' });
  await expect.element(source).toHaveValue(expect.stringMatching(/Hello.*Clara/s));
  // The signature is written into the field in which the user is working, and must not take the
  // focus away.
  await expect.element(source).toHaveFocus();
  await page.getByText(/^Close the HTML source|^Back to editor/).click();
  await whenBodyFocused();
  await userEvent.keyboard(' Jonas');
  await expect.element(bodyEditor()).toMatchTextContent(/^Hello JonasKind regards,Clara/);
  // The signature came in through the source, so returning to the editor must not add a second
  // one.
  expect(countSignatures()).toBe(1);
});

it('can be undone in plain text, but not from the subject in which it has found the user', async () => {
  const { release } = await startMail();
  await userEvent.keyboard('Hello');
  await chooseOption('Plain text');
  await button('Use plain text').click();
  const readValue = () => (bodyEditor().element() as HTMLTextAreaElement).value;
  await poll(readValue).toMatch(/^Hello\s*$/);
  // Moves the focus out of the body, so that the signature arrives while the user is in another
  // field.
  await subjectInput().click();
  await release();
  await poll(readValue).toMatch(/^Hello\s+Kind regards,\nClara/);
  // This undo belongs to the subject. It must neither remove the signature nor pull the focus into
  // the body.
  await undo();
  await expect.element(subjectInput()).toHaveFocus();
  expect(readValue()).toMatch(/Clara/);
  // With the caret back in the body, the same keys do take the signature out.
  await bodyEditor().click({ position: { x: 40, y: 10 } });
  await undo();
  await poll(readValue).toMatch(/^Hello\s*$/);
});

it('waits in plain text, too, while an input method is writing a character', async () => {
  const { release } = await startMail();
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await poll(() => getOpenComposer().value.mailData.body.contentType).toBe('text');
  await whenBodyFocused();
  const readValue = () => (bodyEditor().element() as HTMLTextAreaElement).value;
  // Leaves a character unfinished, so that the release falls into the middle of the composition.
  await inputMethod.compose('に');
  await release();
  // Makes sure that the signature has loaded before the character is committed. Otherwise it might
  // arrive only afterwards, and there would have been nothing to wait for.
  const late = await getOpenComposer().lateSignature;
  expect(late.signedBody).toMatch(/Clara/);
  await inputMethod.commit('日本');
  await userEvent.keyboard('!');
  await poll(readValue).toMatch(/^日本!\s+Kind regards/);
  // One undo removes the signature alone and leaves the committed text and the exclamation mark.
  await undo();
  expect(readValue()).toMatch(/^日本!\s*$/);
});

it('comes into a mail whose sending was cancelled, and not into what is being sent', async () => {
  const { release } = await startMail();
  await userEvent.keyboard('Hello');
  // Without a subject, sending stops at a dialog, which keeps the attempt open while the signature
  // is released.
  getOpenComposer().setSubject('');
  await sendButton().click();
  await expect.element(dialog()).toBeVisible();
  await release();
  await button('Cancel').click();
  // Cancelling ends the sending, and only then may the waiting signature come in.
  await expect.element(bodyEditor()).toMatchTextContent(/^HelloKind regards,Clara/);
  expect(countSignatures()).toBe(1);
});

it.each(['new mail', 'reply'])(
  'is plain text in a %s that has been changed to it',
  async (kind) => {
    const { backend, sdk, release } = await startSlowly();
    // Two paragraphs, so that the reply also shows that the quoted mail keeps its line break as
    // plain text.
    const body = '<p>High tide</p><p>at six</p>';
    const mail = { email: sampleEmail, from: jonas, subject, body };
    if (kind === 'reply') {
      const mailId = await backend.control.receiveMail(mail);
      const labels = { t: getI18n().t, useEnglishPrefix: false, formatTime: () => 'Monday' };
      openReplyComposeTab(sdk, { mailId, replyAll: false, ...labels });
    } else {
      const composer = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject });
      openComposeTabV2({ accountId: sdk.accountId, composer });
    }
    await whenBodyFocused();
    await userEvent.keyboard('Hello');
    await chooseOption('Plain text');
    await button('Use plain text').click();
    await release();
    const readValue = () => (bodyEditor().element() as HTMLTextAreaElement).value;
    await poll(readValue).toMatch(
      kind === 'reply'
        ? /^Hello\s+Best,\nClara\s.*From: Jonas.*High tide\nat six\s*$/s
        : /^Hello\s+Kind regards,\nClara/,
    );
    await userEvent.keyboard(' there');
    await poll(readValue).toMatch(/^Hello there\n/);
    // Each typed character is one step: six undos take back the six characters of the addition and
    // leave the signature. The seventh, below, removes the signature and keeps the first word.
    for (let step = 0; step < ' there'.length; step += 1) await undo();
    await poll(readValue).toMatch(/^Hello\n.*,\nClara/s);
    await undo();
    await poll(readValue).not.toMatch(/,\nClara/);
    expect(readValue()).toMatch(/^Hello\s/);
  },
);

it('counts as an edit of a mail that is being saved', async () => {
  const { backend, release } = await startMail();
  const composer = getOpenComposer();
  composer.setSubject('Berth 13');
  // Holding the save lets the signature arrive after saving has begun and before it has ended.
  await backend.control.hold({ request: 'MailSaveMail' });
  const saving = composer.saveDraft();
  await release();
  await expect.element(bodyEditor()).toMatchTextContent(/Clara/);
  await backend.control.release({ request: 'MailSaveMail' });
  unwrap(await saving);
  // What was saved is the mail without the signature, so the finished save must not mark the mail
  // as unchanged.
  expect(composer.hasUnsavedChanges()).toBe(true);
});

it('stays out of a reply that was plain text in between', async () => {
  const { backend, sdk, release } = await startSlowly();
  const mail = { email: sampleEmail, from: jonas, subject, body: '<p>High tide at six</p>' };
  const mailId = await backend.control.receiveMail(mail);
  const labels = { t: getI18n().t, useEnglishPrefix: false, formatTime: () => 'Monday' };
  openReplyComposeTab(sdk, { mailId, replyAll: false, ...labels });
  await whenBodyFocused();
  await chooseOption('Plain text');
  await button('Use plain text').click();
  const readType = () => getOpenComposer().value.mailData.body.contentType;
  // The same option switches in both directions, so each change has to be complete before the next
  // choice.
  await poll(readType).toBe('text');
  await chooseOption('Plain text');
  await poll(readType).toBe('html');
  await release();
  await whenSettled();
  await expect.element(bodyEditor()).toMatchTextContent(/High tide at six$/);
});

it.each(['reply', 'forward', 'edited forward'])(
  'stands above the quoted mail in a %s',
  async (kind) => {
    const { backend, sdk, release } = await startSlowly();
    const body = '<p>High tide at six</p>';
    const mail = { email: sampleEmail, from: jonas, subject, body };
    const mailId = await backend.control.receiveMail(mail);
    const labels = { t: getI18n().t, useEnglishPrefix: false, formatTime: () => 'Monday' };
    if (kind === 'reply') {
      openReplyComposeTab(sdk, { mailId, replyAll: false, ...labels });
      await whenBodyFocused();
      await userEvent.keyboard('Thanks');
    } else {
      openForwardComposeTab(sdk, { mailId, ...labels });
      // A forward starts in the recipient field, so its body is still untouched unless the row
      // edits it.
      await expect.element(recipientInput('To')).toHaveFocus();
      await userEvent.keyboard(jonas.email);
      if (kind === 'edited forward') {
        await userEvent.keyboard(';{Tab}{Tab}');
        await bodyEditor().click({ position: { x: 40, y: 10 } });
        await userEvent.keyboard('Thanks');
      }
    }
    await release();
    await expect.element(bodyEditor()).toMatchTextContent(/Best,Clara/);
    // Typed without another click, so it lands where the user was: it completes the recipient in a
    // plain forward, and follows the thanks in the other two. An insertion that moved the focus
    // would break the sending or the pattern below.
    await userEvent.keyboard(kind === 'forward' ? ';' : '!');
    await sendButton().click();
    const about = `${kind === 'reply' ? 'Re' : 'Fw'}: ${subject}`;
    await poll(async () => (await findReceived(backend, about))[0]?.body).toMatch(
      kind === 'forward'
        ? /corvane-signature.*Clara.*High tide/s
        : /Thanks!.*corvane-signature.*Clara.*High tide/s,
    );
  },
);

/**
 * The quote contains the name on purpose. If quoted text counted as the user's own, every row with
 * this quote would look signed.
 */
const quote = '<blockquote class="corvane-quote">Clara</blockquote>';
const signature = '<div class="corvane-signature"><div>Best,</div><div>Clara Whitfield</div></div>';

// Words count as signed when each begins a word of the signature: "Clara W." does, as "w" begins
// "whitfield", and so does a lone "best". The last four lines with words are searched, so a
// position or a postscript may follow. The row with a blank line above the quote gets no further
// empty line, while the row without one does.
it.each([
  ['Dear Jonas', `<p></p>${signature}`],
  ['<div><br></div>', `<p></p>${signature}`],
  [`<div>Yes</div><div><br></div>${quote}`, `${signature}<hr>`],
  [`<div>Yes</div>${quote}`, `<p></p>${signature}<hr>`],
  [`Dear Jonas<br>Regards,<br>Clara<br><br>`, undefined],
  ['Dear Jonas<br>Regards,<br>Clara W.<br>Operations', undefined],
  [`<div>Yes</div><div>Clara</div><div>PS: Bring the tide table</div>${quote}`, undefined],
  [`<div>Dear Jonas</div><div>best</div>${quote}`, undefined],
  ['<div class="corvane-signature">Another</div>', undefined],
])('below %j, %j is missing', (html, missing) => {
  const root = document.body.appendChild(document.createElement('div'));
  root.innerHTML = html;
  // The mail may be in a tab behind another one.
  root.hidden = true;
  const end = html.includes(quote) ? `<hr>${quote}` : '';
  // Two elements stand above the signature here, and only the nearer one belongs to the expected
  // result.
  const found = findMissingSignature(root, `<div><br></div><p></p>${signature}${end}`);
  // Removed before the check, so that a failing row leaves nothing behind in the page for the next
  // one.
  root.remove();
  expect(found).toBe(missing);
});
