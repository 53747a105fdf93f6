/*
 * Copies tables to the system clipboard and reads clipboard content back as a DataTransfer. A
 * table is written as HTML beside tab-separated text through the asynchronous clipboard, and
 * through a synchronous copy event if that write fails. The functions share no state. Command and
 * read failures come back as error results, while the copy functions answer with a boolean.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { removeTableScrollContainers } from 'editor-content';
import { transformColor } from 'roosterjs-content-model-dom';
import type { IEditor } from 'roosterjs-content-model-types';

export type ClipboardAction = 'copy' | 'cut' | 'paste';

export function tableToTabSeparatedText(table: HTMLTableElement, { trim }: { trim: boolean }) {
  const textOf = ({ textContent }: HTMLElement) => (trim ? textContent.trim() : textContent);
  return [...table.rows].map((row) => [...row.cells].map(textOf).join('\t')).join('\n');
}

/** A holder with a copy of the table, without what only the live editor needs. */
export function cloneTableForClipboard(editor: IEditor, table: HTMLTableElement): HTMLElement {
  const holder = table.ownerDocument.createElement('div');
  holder.append(table.cloneNode(true));
  removeTableScrollContainers(holder);
  // The clone takes over the dark colours of the live table, so they are turned back to light
  // ones. Only the holder's content is converted, and the table in the editor stays as it is.
  if (editor.isDarkMode()) {
    transformColor(holder, false, 'darkToLight', editor.getColorManager(), { tableBorders: true });
  }
  return holder;
}

export function executeClipboardCommand(
  doc: Document,
  action: ClipboardAction,
): EitherResult<boolean> {
  try {
    // A command that is unsupported or disabled makes execCommand return false instead of
    // throwing, so an ok result may still hold false.
    return ok(doc.execCommand(action));
  } catch (cause) {
    const reason = `Clipboard command ${action} failed`;
    return err({ code: 'EDITOR_CLIPBOARD_COMMAND_FAILED', reason, cause });
  }
}

/** Must be called inside the user's gesture. */
export async function readClipboardForTable(doc: Document): Promise<EitherResult<DataTransfer>> {
  const clipboard = doc.defaultView?.navigator.clipboard;
  if (!clipboard?.read) {
    return err({
      code: 'EDITOR_CLIPBOARD_READ_UNAVAILABLE',
      reason: 'Clipboard read is unavailable',
    });
  }
  try {
    const entries = await Promise.all(
      (await clipboard.read()).flatMap((item) =>
        item.types.map(async (type) => {
          const blob = await item.getType(type);
          return { type, blob, text: type.startsWith('text/') ? await blob.text() : undefined };
        }),
      ),
    );
    // Filled only after every entry has been read, so one failed read yields an error and no
    // partial data. If two items have the same text type, the later one replaces the earlier.
    const data = new DataTransfer();
    for (const { type, blob, text } of entries) {
      if (text !== undefined) data.setData(type, text);
      else if (type.startsWith('image/'))
        data.items.add(new File([blob], 'clipboard-image', { type }));
    }
    return ok(data);
  } catch (cause) {
    return err({ code: 'EDITOR_CLIPBOARD_READ_FAILED', reason: 'Clipboard read failed', cause });
  }
}

export function copyTableWithClipboardEvent(doc: Document, html: string, text: string): boolean {
  const onCopy = (event: ClipboardEvent) => {
    // Without this, the browser would copy the current selection instead of the data set here.
    event.preventDefault();
    event.clipboardData?.setData('text/html', html);
    event.clipboardData?.setData('text/plain', text);
  };
  doc.addEventListener('copy', onCopy);
  try {
    return doc.execCommand('copy');
  } finally {
    // A listener left behind would put this table into every later copy in the document.
    doc.removeEventListener('copy', onCopy);
  }
}

/** Writes a table as HTML and tab-separated text. Resolves to whether the clipboard was written. */
export async function copyTableToClipboard(
  table: HTMLTableElement,
  html: string | Promise<string>,
  isCurrent: () => boolean = () => true,
): Promise<boolean> {
  const doc = table.ownerDocument;
  const text = tableToTabSeparatedText(table, { trim: true });
  // The write starts at once, inside the user's gesture, even when the HTML is not there yet.
  const htmlBlob = Promise.resolve(html).then((value) => {
    if (!isCurrent()) throw new DOMException('Copy superseded', 'AbortError');
    return new Blob([value], { type: 'text/html' });
  });
  // Also true if the HTML itself fails. The fallback therefore awaits the HTML only when it is
  // known to have resolved, and a superseded copy never reaches it.
  const isAborted = htmlBlob.then(
    () => false,
    () => true,
  );
  try {
    const textBlob = new Blob([text], { type: 'text/plain' });
    await navigator.clipboard.write([
      new ClipboardItem({ 'text/html': htmlBlob, 'text/plain': textBlob }),
    ]);
    return true;
  } catch {
    // The asynchronous clipboard is missing or refused the write.
    return !(await isAborted) && isCurrent() && copyTableWithClipboardEvent(doc, await html, text);
  }
}
