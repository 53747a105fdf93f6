import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import { waitUpTo } from 'corvane-utils';
import type { LocalFileSnapshot } from '../drafts/backupStorage.ts';

/** A backup is rewritten on every failed auto-save, which rules out copying files of any size. */
const maxSnapshotSize = 256 * 1024 * 1024;

/** A network drive that is out of reach may not respond at all, and the text can't wait for that. */
const longestReadMs = 1000;

export interface OriginalFile {
  file: File;
  forceAsBigAttachment?: boolean;
}

export const unavailableFileError: BasicError = {
  code: GlobalErrCode.ATTACHMENT_LOCAL_FILE_READ_FAILED,
  reason: 'Local attachment bytes are unavailable.',
};

/**
 * Describes a file for a backup. The content still refers to the disk: the draft storage copies it,
 * while reading it here would hold up the page for about a second per 100 MB.
 */
export async function takeFileSnapshot(
  id: string,
  { file, forceAsBigAttachment }: OriginalFile,
  uploadedAttachmentId: string | undefined,
): Promise<LocalFileSnapshot> {
  const { name: filename, type: contentType, lastModified, size } = file;
  const snapshot = { id, filename, contentType, lastModified, size, forceAsBigAttachment };
  if (size > maxSnapshotSize) return { ...snapshot, error: unavailableFileError };
  try {
    // Fails for a file that was changed or deleted.
    const start = await waitUpTo(longestReadMs, file.slice(0, 1).arrayBuffer());
    if (!start) return { ...snapshot, uploadedAttachmentId, error: unavailableFileError };
    return { ...snapshot, uploadedAttachmentId, content: file };
  } catch (cause) {
    const code = GlobalErrCode.ATTACHMENT_LOCAL_FILE_READ_FAILED;
    const error = { code, reason: `Cannot read local attachment: ${filename}`, cause };
    return { ...snapshot, uploadedAttachmentId, error };
  }
}

/** The file that a snapshot holds, if its bytes could be read. */
export function restoreFile(snapshot: LocalFileSnapshot): File | undefined {
  const { content, filename, contentType: type, lastModified } = snapshot;
  return content && new File([content], filename, { type, lastModified });
}
