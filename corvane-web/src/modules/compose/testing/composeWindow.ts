import type { CoreSdkInstance } from 'corvane-core-sdk';
import { SignatureDefaultType } from 'corvane-interface';
import { colleagueEmail, sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { autoSaveIntervalMs } from '../composer/createAutoSaver.ts';
import { type ComposeDefaults, composeTabConfig, composeTabs, openComposeTabV2 } from '../index.ts';

await composeTabs[0]?.preload();

// A popover's rows move while it opens, so on a busy machine a click can miss the one it started on.
const styles = document.createElement('style');
styles.textContent = '* { animation-duration: 0s !important; }';
document.head.append(styles);

/** Saves and sends pass through two other processes. */
export const poll = <Value>(read: () => Value) => expect.poll(read);

export const folders = { sent: '1', inbox: '2', drafts: '5' };
export const jonas = { email: colleagueEmail, name: 'Jonas Adeyemi' };
export const mei = { email: 'mei.tanaka@northmere.example', name: 'Mei Tanaka' };
export const subject = 'Berth 12 on Friday';

export const composePage = () => page.getByRole('region', { name: 'New mail', exact: true });
export const button = (name: string) => page.getByRole('button', { name, exact: true });
export const sendButton = () => composePage().getByRole('button', { name: 'Send', exact: true });
export const subjectInput = () => composePage().getByRole('textbox', { name: 'Subject' });
/** Set by the file that runs the compose tests with the classic editor. */
export const editorUnderTest = { isClassic: false };

/** The editable text, in the page or, with the classic editor, in a frame that locators don't see. */
export function bodyEditor() {
  const textbox = composePage().getByRole('textbox', { name: 'Message body' });
  if (!editorUnderTest.isClassic) return textbox;
  const frame = composePage().getByTitle('Message body');
  const query = textbox.query.bind(textbox);
  const click = textbox.click.bind(textbox);
  // Plain text has its editor in the page.
  const find = () => (frame.query() as HTMLIFrameElement | null)?.contentDocument?.body ?? query();
  const get = () => {
    const element = find();
    if (!element) throw new Error('There is no editor.');
    return element;
  };
  return Object.assign(textbox, {
    query: find,
    element: get,
    findElement: async () => get(),
    async click(options?: Parameters<typeof click>[0]) {
      // The first mail of a run waits for the editor's code.
      await poll(find).toBeTruthy();
      await (frame.query() ? frame.click(options) : click(options));
    },
  });
}

/** In a frame, the text is the active element even while the focus is elsewhere in the page. */
export async function whenBodyFocused() {
  await expect.element(bodyEditor()).toHaveFocus();
  await poll(() => bodyEditor().element().ownerDocument.hasFocus()).toBe(true);
}

export const recipientInput = (label: string) =>
  composePage().getByRole('combobox', { name: label, exact: true });
export const dialog = () => page.getByRole('dialog');

/** A mail starts without a signature that is slow to load, as it is on a busy machine. */
export async function loadSignatures({ settingsSDK }: Pick<CoreSdkInstance, 'settingsSDK'>) {
  for (const type of [SignatureDefaultType.New, SignatureDefaultType.ReplyAndForward]) {
    await settingsSDK.getDefaultSignatureContent(type);
  }
}

/** The main window with auto-save under the test's control: it runs only in `autoSaveUntil`. */
export async function renderWindow(options?: Parameters<typeof renderMainWindow>[0]) {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const window = await renderMainWindow(options);
  await loadSignatures(window.sdk);
  const listTabs = () =>
    window.tabController.tabInfos.filter(({ moduleType }) => moduleType === 'compose');
  return {
    ...window,
    composeTabs: listTabs,
    closeComposeTab: () => window.tabController.remove(listTabs()[0]?.key ?? ''),
    whenClosed: () => poll(listTabs).toEqual([]),
  };
}

/** Opens a mail to Jonas that has a subject, and types its text. */
export async function startWriting(
  text: string,
  {
    defaults,
    ...options
  }: { defaults?: ComposeDefaults } & Parameters<typeof renderMainWindow>[0] = {},
) {
  const window = await renderWindow(options);
  const { accountId, mailSDK } = window.sdk;
  const composer = mailSDK.createComposeNewMailRM({ to: [jonas], subject, ...defaults });
  openComposeTabV2({ accountId, composer });
  await whenBodyFocused();
  if (text) await userEvent.keyboard(text);
  return { ...window, composer };
}

export async function openSignatures() {
  if (!editorUnderTest.isClassic) {
    // There is no room for the whole toolbar.
    const toolbar = page.getByRole('toolbar', { name: 'Formatting' });
    await toolbar.getByRole('button', { name: /^More/ }).click();
  }
  await button('Signature').click();
}

export function getOpenComposer() {
  const tab = composeTabConfig.findTabByProps(() => true);
  if (!tab) throw new Error('No compose tab is open.');
  return tab.props.composer;
}

/** Fires auto-save ticks until the condition holds. */
export function autoSaveUntil(condition: () => unknown) {
  return poll(async () => {
    vi.advanceTimersByTime(autoSaveIntervalMs);
    return Boolean(await condition());
  }).toBe(true);
}

export async function chooseOption(name: string) {
  await composePage().getByRole('button', { name: 'Options' }).click();
  await page.getByRole('group', { name: 'Options' }).getByText(name).click();
}

/** The mails with a subject in a folder on the service, each with its body. */
export async function findMails(
  backend: TestBackend,
  { email = sampleEmail, folderId = folders.inbox, about = subject } = {},
) {
  const query = JSON.stringify({ folderId });
  const list = await backend.requestAs(email, 'MailQueryMailList', {
    query,
    offset: 0,
    length: 100,
  });
  const rows = (list.dataList ?? []).filter((row) => row.subject === about);
  const loaded = await Promise.all(
    rows.map(({ mailId }) => backend.requestAs(email, 'MailLoadMail', { mailId })),
  );
  return loaded.flatMap(({ data }) => data ?? []);
}

export const findDrafts = (backend: TestBackend) =>
  findMails(backend, { folderId: folders.drafts });
export const findReceived = (backend: TestBackend, about = subject) =>
  findMails(backend, { email: jonas.email, about });
