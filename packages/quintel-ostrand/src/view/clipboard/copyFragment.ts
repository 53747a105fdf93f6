/*
 * Writes the data of a copy to the system's clipboard and reports the outcome through a callback.
 * copyFragment collects the formats from the event and fills in missing text and HTML;
 * setClipboardData then chooses the way. Strings go straight into the native event if there is
 * one, pictures need a further asynchronous write, and without a native event the clipboard
 * library writes everything.
 */
import { type ClipboardContents, createClip, isFileMimeType } from 'clipboard-manager';
import { escapeHtmlEntities } from 'corvane-utils';
import type { EditorClipboardEvent } from '../../engine/index.ts';
import { decodeFragment } from './fragments.ts';
import { MIME_TYPES } from './transfer.ts';

/** Called once the data are on the clipboard, or with the reason why they are not. */
export type OnWritten = (error?: Error) => void;

const refused = () => new Error('The page may not write to the clipboard now.');

/**
 * Escaping comes first, or the added line breaks would be escaped too: "a<b" and "c" on two lines
 * become "a&lt;b<br>c".
 */
const toHtml = (text: string) => escapeHtmlEntities(text).replaceAll('\n', '<br>');

export function setClipboardData(
  { nativeEvent }: EditorClipboardEvent,
  data: ClipboardContents,
  onWritten: OnWritten,
): void {
  const clip = createClip();
  const nativeData = nativeEvent?.clipboardData;
  if (!nativeData) {
    const isWritten = clip.write(data, true);
    // The answer comes in the next frame, after the caller has returned.
    requestAnimationFrame(() => onWritten(isWritten ? undefined : refused()));
    return;
  }
  for (const [type, content] of Object.entries(data)) {
    // The native event takes strings here; files are left to writeFile below.
    if (typeof content === 'string' && !isFileMimeType(type)) nativeData.setData(type, content);
  }
  if (!Object.keys(data).some((type) => type.startsWith('image'))) {
    // Without a picture, the callback runs before this function returns.
    onWritten();
    return;
  }
  const supported = Object.entries(data).filter(
    ([type]) => isFileMimeType(type) || type === MIME_TYPES.HTML || type === MIME_TYPES.TEXT,
  );
  const result = { succeeded: true, action: 'copy', text: '' } as const;
  void clip.writeFile(Object.fromEntries(supported), result).then(({ succeeded, error }) => {
    onWritten(succeeded ? undefined : new Error('The picture was not copied.', { cause: error }));
  });
}

/** Writes what the plug-ins have made of a copy to the system's clipboard. */
export function copyFragment(event: EditorClipboardEvent, onWritten: OnWritten): void {
  const { clipboardData } = event;
  // Here and on the next line, onWritten is not called, so a cut deletes nothing and reports no
  // failure.
  if (!clipboardData || clipboardData.types.length === 0) return;
  if (clipboardData.getData(MIME_TYPES.ENCRYPTION)) return;
  const read = (type: string) => {
    const content = clipboardData.getData(type);
    // Empty strings and files count as missing, so that the fallbacks below apply.
    return typeof content === 'string' && content !== '' ? content : undefined;
  };
  const fragment = read(MIME_TYPES.FRAGMENT);
  const text = read(MIME_TYPES.TEXT) ?? (fragment ? decodeFragment(fragment).text : '');
  const data: Record<string, string | Blob> = {
    ...(fragment && { [MIME_TYPES.FRAGMENT]: fragment }),
    // Other programs read "a<b" as a tag, and lines as one.
    [MIME_TYPES.HTML]: read(MIME_TYPES.HTML) ?? toHtml(text),
    [MIME_TYPES.TEXT]: text,
  };
  const documentKey = read(MIME_TYPES.DOCKEY);
  if (documentKey) data[MIME_TYPES.DOCKEY] = documentKey;
  // Pictures may be blobs or non-empty strings, which read would not both let through.
  for (const type of clipboardData.types.filter((each) => each.startsWith('image'))) {
    const content = clipboardData.getData(type);
    if (content instanceof Blob || (typeof content === 'string' && content)) data[type] = content;
  }
  setClipboardData(event, data, onWritten);
}
