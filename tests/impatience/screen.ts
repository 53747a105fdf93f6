// What a user sees in the main window.

export const isShown = (element: Element | null | undefined): element is HTMLElement =>
  element instanceof HTMLElement &&
  element.isConnected &&
  element.checkVisibility({ visibilityProperty: true, opacityProperty: true }) &&
  element.getBoundingClientRect().width > 0;

export const findAll = (selector: string, root: ParentNode = document): HTMLElement[] =>
  [...root.querySelectorAll<HTMLElement>(selector)].filter(isShown);

export const nameOf = (element: Element) =>
  element.getAttribute('aria-label') ?? element.textContent.trim();

export const findButton = (name: string, root?: ParentNode) =>
  findAll('button', root).find((button) => nameOf(button) === name);

/** In the notice of a mail that can still be called back. */
export const findUndoSend = () =>
  findAll('button').find(
    (button) => nameOf(button) === 'Undo' && !button.closest('[role="toolbar"]'),
  );

export const findMenuItem = (name: string) =>
  findAll('[role^="menuitem"]').find((item) => item.textContent === name);

export const findTab = (key: string) =>
  document.getElementById(`tab-${encodeURIComponent(key)}`) ?? undefined;

export const subjectOf = (row: Element): string =>
  row.querySelector('.subject > .text')?.textContent ?? '';

/** The rows of mails and of conversations, but not of the mails inside one. */
export const rowSelector =
  '[data-mail-id]:not([data-session-id]), [data-session-id]:not([data-mail-id])';

export const findRows = () => findAll(rowSelector);

/** The folders of the sidebar, of which those that hold others come first. */
export const findFolder = (name: string) =>
  findAll('[role="treeitem"]').findLast((item) => textOf(item).startsWith(name));

/** Whether the Delete key is meant for the list: the focus is there, in its toolbar or the open mail. */
export function isListFocused(): boolean {
  const { activeElement } = document;
  if (!activeElement || activeElement.closest('input, [contenteditable="true"]')) return false;
  if (findQuestion() || activeElement === document.body) return false;
  // The open mail is none of the ticked ones.
  const isInPane = activeElement.closest('[data-open-item-id]') !== null;
  if (isInPane && readSelectedCount() !== undefined) return false;
  return (
    isInPane ||
    activeElement.closest('[role="toolbar"]') !== null ||
    activeElement.querySelector(rowSelector) !== null ||
    activeElement.closest(rowSelector) !== null
  );
}

/** The subjects of the rows that the Delete key and the toolbar are meant for. */
export function readMarked(): string[] {
  const rows = findRows();
  // A mail of the open conversation that has the focus goes alone.
  const isInMail = document.activeElement?.closest('[data-session-mail]') != null;
  const isOneOfSeveral = isInMail && findAll('[data-session-mail]').length > 1;
  const ticked = rows.filter((row) => row.dataset.checked === 'true');
  if (ticked.length > 0 && !isOneOfSeveral) return ticked.map(subjectOf);
  return rows
    .filter((row) => row.dataset.cursor === 'true' || row.ariaCurrent === 'true')
    .map(subjectOf);
}

/** How many mails the toolbar says are selected, also of those that the list hasn't rendered. */
export function readSelectedCount(): number | undefined {
  const [status] = findAll(
    '[role="toolbar"][aria-label="Actions for the selection"] [role="status"]',
  );
  return status && Number.parseInt(textOf(status), 10);
}

/** Dialogs that cover the window. */
const findModals = () => findAll('[role="dialog"][aria-modal="true"]');
const isForm = (dialog: Element) =>
  dialog.querySelector('input:not([type="checkbox"]), [contenteditable="true"]') !== null;

export const findQuestion = () => findModals().findLast((dialog) => !isForm(dialog));

/** Whether a command asks, or will as soon as the user returns to its tab. */
export const isAsking = () =>
  findQuestion() !== undefined || textOf(document.body).includes('waiting for your answer');

export const findModalForm = () => findModals().findLast(isForm);

export const textOf = (element: Element | null | undefined) =>
  (element?.textContent ?? '').replaceAll(/\s+/gu, ' ').trim();

/** The page of a mail that is being written, in front or behind. */
export const findCompose = (composeId: string) =>
  document.querySelector<HTMLElement>(`[data-compose-id="${composeId}"]`) ?? undefined;

export const findSmallWindow = (compose: Element | undefined) =>
  compose?.closest<HTMLElement>('[data-layout-ignore-click] [role="dialog"]') ?? undefined;

/** Menus, dialogs and panels that the user has opened beside what is being written. */
export const findPanel = () =>
  findAll('[role="menu"], [role="dialog"], .ant-popover, .ant-drawer-open, [data-panel]').find(
    (panel) => !panel.closest('[data-layout-ignore-click]') || panel.matches('[data-panel]'),
  );

/** Where the caret belongs after a click behind a word, as shares of the size of the mail's text. */
export function findPlaceBehind(word: string, body: HTMLElement): [number, number] | undefined {
  const frame = body instanceof HTMLIFrameElement ? body : undefined;
  const root = frame?.contentDocument?.body ?? body;
  const texts = root.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const end = text.data.indexOf(word) + word.length;
    if (end < word.length) continue;
    const range = root.ownerDocument.createRange();
    range.setStart(text, end - 1);
    range.setEnd(text, end);
    const letter = range.getBoundingClientRect();
    const { left, top, width, height } = body.getBoundingClientRect();
    const x = letter.right - (frame ? 0 : left);
    const y = letter.top + letter.height / 2 - (frame ? 0 : top);
    return [x / width, y / height];
  }
  return undefined;
}

/** The text field of a mail. The classic editor has it in a frame. */
export const findBody = (compose: ParentNode = document) =>
  compose.querySelector<HTMLElement>(
    ':is([role="textbox"][aria-label="Message body"], iframe[title="Message body"])',
  ) ?? undefined;

export interface WrittenMail {
  to: string[];
  subject: string;
  body: string;
  files: string[];
}

export function readCompose(compose: HTMLElement): WrittenMail {
  const fields = [...compose.querySelectorAll<HTMLElement>('[role="gridcell"][data-mailbox]')];
  const unfinished = [...compose.querySelectorAll<HTMLInputElement>('input[role="combobox"]')];
  const body = findBody(compose);
  return {
    to: [
      ...fields.map(({ dataset }) => dataset.mailbox ?? ''),
      ...unfinished.filter((input) => input.closest('[role="grid"]')).map(({ value }) => value),
    ].filter(Boolean),
    subject: compose.querySelector<HTMLInputElement>('input[aria-label="Subject"]')?.value ?? '',
    body: readLines(body instanceof HTMLIFrameElement ? body.contentDocument?.body : body),
    files: [...compose.querySelectorAll('[role="group"]')]
      .map(nameOf)
      .filter((name) => name.endsWith('.txt')),
  };
}

/** A text whose lines don't run into each other. */
export function readLines(body: Element | undefined): string {
  if (!body) return '';
  const copy = body.cloneNode(true) as Element;
  for (const line of copy.querySelectorAll('div, p, br, blockquote, td')) line.append(' ');
  for (const line of copy.querySelectorAll('br')) line.replaceWith(' ');
  return textOf(copy);
}
