/*
 * Reads and writes one on/off preference in a storage that the caller passes in, and turns
 * exceptions of that storage into coded error results. The writer stores the strings 'true' and
 * 'false', and the reader compares with the first.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';

type WithStorage = { storage: Pick<Storage, 'getItem' | 'setItem'> };

/**
 * Reader and writer share this key. With another one, choices already stored would no longer be
 * found.
 */
export const getDesktopEditorV2StorageKey = () => 'desktop-editor-v2-enabled';

const createStorageError = (code: string, reason: string, cause: unknown) =>
  err({ code, reason, cause });

/** The newer editor is on until the user turns it off. */
export function getDesktopEditorV2Enabled({ storage }: WithStorage): EitherResult<boolean> {
  try {
    // Only null falls back to 'true'. Other text, such as 'TRUE', differs from 'true' and gives
    // false.
    return ok((storage.getItem(getDesktopEditorV2StorageKey()) ?? 'true') === 'true');
  } catch (cause) {
    const reason = 'Failed to read editorV2 preference from storage.';
    return createStorageError('DESKTOP_EDITOR_V2_STORAGE_READ_FAILED', reason, cause);
  }
}

export function setDesktopEditorV2Enabled({
  storage,
  enabled,
}: WithStorage & { enabled: boolean }): EitherResult<undefined> {
  try {
    storage.setItem(getDesktopEditorV2StorageKey(), String(enabled));
    return ok();
  } catch (cause) {
    const reason = 'Failed to write editorV2 preference to storage.';
    return createStorageError('DESKTOP_EDITOR_V2_STORAGE_WRITE_FAILED', reason, cause);
  }
}
