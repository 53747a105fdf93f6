import { delayView } from 'corvane-testing/feature';
import { getI18n } from 'react-i18next';
import { beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type CoreSDK, LocalStateKey } from '#web/hooks/index.ts';
import { classicEditor } from '#web/modules/editor/index.ts';
import {
  openComposeTabFromDraft,
  openComposeTabV2,
  openMailMergeComposeTab,
  openReplyComposeTab,
} from '../index.ts';
import {
  autoSaveUntil,
  bodyEditor,
  button,
  chooseOption,
  findDrafts,
  findMails,
  findReceived,
  jonas,
  recipientInput,
  renderWindow,
  sendButton,
  subject,
  subjectInput,
  whenBodyFocused,
} from '../testing/composeWindow.ts';

const text = 'Half a morning of work';

beforeEach(() => {
  localStorage.setItem('desktop-editor-v2-enabled', 'false');
  onTestFinished(() => localStorage.removeItem('desktop-editor-v2-enabled'));
});

const frame = () => page.getByTitle('Message body');
const getBody = () => (frame().query() as HTMLIFrameElement | null)?.contentDocument?.body;
const readText = () => getBody()?.textContent;

const openMail = ({ accountId, mailSDK }: CoreSDK) =>
  openComposeTabV2({ accountId, composer: mailSDK.createComposeNewMailRM({ to: [jonas] }) });

/** Where the text will be. */
async function clickBelow(field: Element) {
  const { left, bottom } = field.getBoundingClientRect();
  const place = document.elementFromPoint(left + 40, bottom + 160);
  if (place) await userEvent.click(place);
}

async function startWriting(typed: string) {
  const window = await renderWindow();
  const { accountId, mailSDK } = window.sdk;
  const composer = mailSDK.createComposeNewMailRM({ to: [jonas], subject });
  openComposeTabV2({ accountId, composer });
  await expect.element(frame()).toHaveFocus();
  await userEvent.keyboard(typed);
  return { ...window, composer };
}

it.each([
  ['has been typed', 'Berth 12'],
  ['is about to be typed', ''],
])('takes no focus from a subject that %s when its code loads late', async (_, typed) => {
  const loadCode = await delayView(classicEditor);
  openMail((await renderWindow()).sdk);
  await subjectInput().click();
  if (typed) await userEvent.keyboard(typed);
  loadCode();
  await expect.poll(() => getBody()?.isContentEditable).toBe(true);
  await userEvent.keyboard(' on Friday');
  await expect.element(subjectInput()).toHaveValue(`${typed} on Friday`);
  expect(readText()).not.toContain('Friday');
});

it('lets a Tab lead from the first recipient to the subject when its code comes at that moment', async () => {
  const loadCode = await delayView(classicEditor);
  const { accountId, mailSDK } = (await renderWindow()).sdk;
  openComposeTabV2({ accountId, composer: mailSDK.createComposeNewMailRM() });
  await expect.element(recipientInput('To')).toHaveFocus();
  // Without a suggestion, the address becomes a recipient when its field loses the focus.
  await userEvent.keyboard('mei@hollin.example');
  window.addEventListener('keydown', loadCode, { capture: true, once: true });
  await userEvent.keyboard(`{Tab}${subject}`);
  await expect.element(subjectInput()).toHaveValue(subject);
});

it('takes no focus from the search when its code loads late', async () => {
  const loadCode = await delayView(classicEditor);
  openMail((await renderWindow()).sdk);
  await expect.element(subjectInput()).toBeEnabled();
  const search = page.getByPlaceholder('Search mail, people and files');
  await search.click();
  await userEvent.keyboard('crane');
  loadCode();
  await expect.poll(() => getBody()?.isContentEditable).toBe(true);
  await userEvent.keyboard('s');
  await expect.element(search).toHaveValue('cranes');
});

it.each(['Dear Jonas', ''])(
  'gets the text %j that follows a Tab while its code loads',
  async (typed) => {
    const loadCode = await delayView(classicEditor);
    openMail((await renderWindow()).sdk);
    await subjectInput().click();
    await userEvent.keyboard(`${subject}{Tab}${typed}`);
    loadCode();
    await expect.element(frame()).toHaveFocus();
    await userEvent.keyboard(', yes');
    await expect.poll(readText).toMatch(new RegExp(`^${typed}, yes`));
    await expect.element(subjectInput()).toHaveValue(subject);
  },
);

it.each([
  {
    before: 'the subject',
    async start() {
      await subjectInput().click();
      await userEvent.keyboard(subject);
      await clickBelow(subjectInput().element());
      await userEvent.keyboard('Dear{Delete}');
    },
  },
  {
    before: 'words that were typed at once',
    start: () => userEvent.keyboard('Dear'),
  },
  {
    before: 'the first words of a mail merge',
    open: ({ accountId, mailSDK }: CoreSDK) =>
      openMailMergeComposeTab(mailSDK.createComposeMailMergeRM(), { accountId }),
    start: () => userEvent.keyboard('Dear'),
  },
  {
    before: 'a look at the subject',
    async start() {
      await subjectInput().fill(subject);
      await clickBelow(subjectInput().element());
      await userEvent.keyboard('Dear');
      await subjectInput().click();
    },
  },
])(
  'gets what is typed after $before and a click while its code loads',
  async ({ open = openMail, start }) => {
    const loadCode = await delayView(classicEditor);
    open((await renderWindow()).sdk);
    await expect.element(subjectInput()).toBeVisible();
    await start();
    await clickBelow(subjectInput().element());
    await userEvent.keyboard(' Jonas{Enter}');
    loadCode();
    await expect.element(frame()).toHaveFocus();
    await userEvent.keyboard('Yes');
    await expect.poll(readText).toMatch(/^Dear Jonas\s*Yes/);
    await expect.element(subjectInput()).not.toHaveValue(expect.stringContaining('Jonas'));
  },
);

it.each(['at once', 'after a click'])(
  'keeps words for the text, typed %s, out of the subject while its code loads',
  async (when) => {
    const loadCode = await delayView(classicEditor);
    openMail((await renderWindow()).sdk);
    await expect.element(subjectInput()).toBeVisible();
    await userEvent.keyboard('Dear');
    if (when === 'after a click') await clickBelow(subjectInput().element());
    await userEvent.keyboard(' Jonas');
    await subjectInput().click();
    await userEvent.keyboard('Berth');
    loadCode();
    await expect.poll(readText).toMatch(/^Dear Jonas/);
    await expect.element(subjectInput()).toHaveValue('Berth');
  },
);

it('leaves the user in a dialog that is open when its code comes, and has the words from before', async () => {
  const loadCode = await delayView(classicEditor);
  openMail((await renderWindow()).sdk);
  await subjectInput().fill(subject);
  await clickBelow(subjectInput().element());
  await userEvent.keyboard('Dear Jonas');
  await button('Choose recipients').click();
  const search = page.getByPlaceholder('Search by name or email address');
  await expect.element(search).toHaveFocus();
  loadCode();
  await expect.poll(readText).toMatch(/^Dear Jonas/);
  await userEvent.keyboard('Mei');
  await expect.element(search).toHaveValue('Mei');
});

it('leaves the user in the subject that they have gone back to while its code loads', async () => {
  const loadCode = await delayView(classicEditor);
  openMail((await renderWindow()).sdk);
  await subjectInput().click();
  await userEvent.keyboard('Berth{Tab}Dear Jonas');
  await subjectInput().click();
  loadCode();
  await expect.poll(readText).toMatch(/^Dear Jonas/);
  await userEvent.keyboard('{End} 12');
  await expect.element(subjectInput()).toHaveValue('Berth 12');
});

describe.each([
  ['Ctrl+Enter', () => userEvent.keyboard('{Control>}{Enter}{/Control}')],
  ['the Send button', () => sendButton().click()],
] as const)('while its code loads, %s sends', (_, send) => {
  const typed = 'Dear Jonas,{Enter}the berth is free.';
  it.each([
    ['at once', typed],
    ['after a Tab', `{Tab}${typed}`],
    ['before an Escape', `${typed}{Escape}`],
  ])('what was typed %s', async (_when, keys) => {
    localStorage.setItem(LocalStateKey.ComposeShortcutSinglePressSend, 'true');
    await delayView(classicEditor);
    const { backend, sdk, whenClosed } = await renderWindow();
    const composer = sdk.mailSDK.createComposeNewMailRM({ to: [jonas], subject });
    openComposeTabV2({ accountId: sdk.accountId, composer });
    await expect.element(sendButton()).toBeEnabled();
    if (keys.startsWith('{Tab}')) await subjectInput().click();
    await userEvent.keyboard(keys);
    await send();
    await whenClosed();
    const [received] = await findReceived(backend);
    expect(received?.body).toMatch(/Dear Jonas,.*the berth is free\..*corvane-signature/s);
    expect(await findDrafts(backend)).toEqual([]);
  });
});

it('brings the text back after the window is gone without warning, and sends it', async () => {
  const { backend, close, composer } = await startWriting(text);
  await backend.control.failNext({ request: 'MailSaveMail', failure: 'cutConnection', times: 100 });
  await autoSaveUntil(() => page.getByText('Saved on this computer only').query());
  close();
  await composer.whenIdle();

  await backend.control.reset({});
  const { tabController, composeTabs, whenClosed } = await renderWindow({ backend });
  tabController.focus(composeTabs()[0]?.key ?? '');
  await expect.element(frame()).toBeVisible();
  await expect.poll(readText).toContain(text);
  await sendButton().click();
  await whenClosed();
  expect((await findReceived(backend))[0]?.body).toContain(text);
});

it('asks before it closes, saves the last words, and goes on behind them in the newer editor', async () => {
  const { backend, closeComposeTab, whenClosed } = await startWriting(text);
  closeComposeTab();
  await button('Save').click();
  await whenClosed();
  const [draft] = await findDrafts(backend);
  expect(draft?.body).toContain(text);

  localStorage.setItem('desktop-editor-v2-enabled', 'true');
  const window = await renderWindow({ backend });
  openComposeTabFromDraft(window.sdk, draft?.mailId ?? '');
  await whenBodyFocused();
  await userEvent.keyboard(', and more');
  await expect.element(bodyEditor()).toMatchTextContent(`${text}, and more`);
});

it('inserts a signature, and keeps the text when it becomes plain', async () => {
  const { backend, whenClosed } = await startWriting(`${text}{Enter}`);
  await button('Signature').click();
  await page.getByRole('menuitem').first().click();
  expect(getBody()?.querySelectorAll('.corvane-signature')).toHaveLength(2);
  await chooseOption('Plain text');
  await button('Use plain text').click();
  await expect.element(bodyEditor()).toHaveValue(expect.stringContaining(text));
  await sendButton().click();
  await whenClosed();
  expect((await findReceived(backend))[0]?.body).toContain(text);
});

it('keeps its lines, and adds none, when it becomes plain text and back again and again', async () => {
  const { composer } = await startWriting('{Control>}a{/Control}{Delete}One{Enter}Two');
  const readBody = () => composer.value.mailData.body;
  async function becomePlain() {
    await chooseOption('Plain text');
    await button('Use plain text').click();
    await expect.poll(() => readBody().contentType).toBe('text');
    return readBody().content;
  }
  async function goOn(keys = '{End}') {
    await chooseOption('Plain text');
    await expect.element(frame()).toHaveFocus();
    await userEvent.keyboard(keys);
  }
  expect(await becomePlain()).toBe('One\nTwo\n');
  await goOn();
  expect(await becomePlain()).toBe('One\nTwo\n');
  await goOn('{Control>}{End}{/Control}{Enter}Three');
  expect(await becomePlain()).toBe('One\nTwo\nThree\n');
  await goOn();
  expect(await becomePlain()).toBe('One\nTwo\nThree\n');
});

it('sends the upload of a pasted picture, and attaches a pasted document', async () => {
  const { backend, composer, whenClosed } = await startWriting('See');
  const picture = new OffscreenCanvas(40, 20);
  picture.getContext('2d')?.fillRect(0, 0, 40, 20);
  const paste = (file: File) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(file);
    getBody()?.dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
  };
  paste(new File(['x'], 'notes.txt', { type: 'text/plain' }));
  expect(composer.value.attachments.map(({ filename }) => filename)).toEqual(['notes.txt']);
  paste(new File([await picture.convertToBlob()], 'a.png', { type: 'image/png' }));
  await expect.poll(() => getBody()?.querySelector('img')?.src).toContain('/attachment/downloadex');
  await sendButton().click();
  await whenClosed();
  const [received] = await findReceived(backend);
  expect(received?.body).toMatch(/See<img[^>]* src="(?:\/attachment|cid:)/);
  expect(received?.body).not.toMatch(/data:image|__corvane_editor/);
  expect(received?.body).not.toContain('notes.txt');
});

it('keeps a pasted picture in the mail when its upload fails', async () => {
  const { backend, whenClosed } = await startWriting('See');
  const upload = { request: '/attachment/uploadex', failure: 'cutConnection' } as const;
  await backend.control.failNext({ ...upload, times: 100 });
  const picture = new OffscreenCanvas(40, 20);
  picture.getContext('2d')?.fillRect(0, 0, 40, 20);
  const clipboardData = new DataTransfer();
  clipboardData.items.add(
    new File([await picture.convertToBlob()], 'a.png', { type: 'image/png' }),
  );
  getBody()?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(getBody()?.querySelector('img')?.src).toMatch(/^data:image\/png/);
  await backend.control.reset({});
  await sendButton().click();
  await whenClosed();
  expect((await findReceived(backend))[0]?.body).toMatch(
    /See<img[^>]* src="(?:data:|cid:|\/attach)/,
  );
});

it('replies with the quote, and with a mentioned person among the recipients', async () => {
  const { backend, sdk, whenClosed } = await renderWindow();
  const about = 'Portline Weekly: berth times fall for the third month';
  const [newsletter] = await findMails(backend, { about });
  openReplyComposeTab(sdk, {
    mailId: newsletter?.mailId ?? '',
    replyAll: false,
    t: getI18n().t,
    useEnglishPrefix: false,
    formatTime: () => 'Monday',
  });
  await expect.element(frame()).toHaveFocus();
  await userEvent.keyboard('Thanks, @mei.t');
  await page.getByRole('option', { name: /Mei Tanaka/ }).click();
  await sendButton().click();
  await whenClosed();
  const [reply] = await findMails(backend, {
    email: 'mei.tanaka@northmere.example',
    about: `Re: ${about}`,
  });
  expect(reply?.body).toMatch(/Thanks, [\s\S]*@Mei Tanaka[\s\S]*corvane-quote/);
});
