import { createHiddenTextarea, select } from './hiddenTextarea.ts';
import { type ClipboardContents, isFileMimeType } from './types.ts';
import { writeFileToClipboard } from './writeFileToClipboard.ts';

/** How a copy went, for whoever tells the user. */
export interface CopyResult {
  succeeded: boolean;
  action: 'copy' | 'cut';
  text: string;
  error?: unknown;
}

export interface Clip {
  /**
   * Writes the texts among the contents at once, and returns whether the page allowed it. With
   * `isSilent`, a refusal isn't logged.
   */
  write(contents: ClipboardContents, isSilent?: boolean): boolean;
  /** Writes pictures, too. The promise never rejects: the result tells of a failure. */
  writeFile(contents: ClipboardContents, result: CopyResult): Promise<CopyResult>;
}

function write(contents: ClipboardContents, isSilent = false): boolean {
  const texts = Object.entries(contents).filter(
    (entry): entry is [string, string] => typeof entry[1] === 'string' && !isFileMimeType(entry[0]),
  );
  let isWritten = false;
  const onCopy = (event: ClipboardEvent) => {
    const { clipboardData } = event;
    if (!clipboardData) return;
    // Only the element's own handling of the event knows the contents.
    event.stopImmediatePropagation();
    event.preventDefault();
    for (const [type, text] of texts) clipboardData.setData(type, text);
    isWritten = true;
  };
  const focused = document.activeElement;
  const element = createHiddenTextarea();
  // There has to be something to copy.
  if (element instanceof HTMLTextAreaElement) element.value = ' ';
  document.body.append(element);
  window.addEventListener('copy', onCopy, { capture: true });
  try {
    select(element);
    document.execCommand('copy');
  } finally {
    window.removeEventListener('copy', onCopy, { capture: true });
    element.remove();
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }
  if (!isWritten && !isSilent) console.warn('The page may not write to the clipboard now.');
  return isWritten;
}

async function writeFile(contents: ClipboardContents, result: CopyResult): Promise<CopyResult> {
  try {
    await writeFileToClipboard(contents);
    return result;
  } catch (error) {
    return { ...result, succeeded: false, error };
  }
}

export const createClip = (): Clip => ({ write, writeFile });
