import type { AttachmentEntry } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

const clipboardType = 'application/x-corvane-attachment';

interface AttachmentSource {
  accountId: string;
  apiOrigin: string;
}

/** The clipboard holds only a token, so that no other program can forge or read the reference. */
let copied: { token: string; source: AttachmentSource; attachment: AttachmentEntry } | undefined;

/** Copies an attachment for pasting into a mail. Other programs get its name. */
export function copyReadAttachment(
  page: Document,
  source: AttachmentSource,
  attachment: AttachmentEntry,
): EitherResult<undefined> {
  const token = crypto.randomUUID();
  function write(event: ClipboardEvent) {
    event.clipboardData?.setData(clipboardType, token);
    event.clipboardData?.setData('text/plain', attachment.fileName);
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  page.addEventListener('copy', write, true);
  const isCopied = page.execCommand('copy');
  page.removeEventListener('copy', write, true);
  if (!isCopied)
    return err({
      code: GlobalErrCode.EDITOR_COPY_CLIPBOARD_WRITE_FAILED,
      reason: 'the copy command was refused',
    });
  copied = { token, source, attachment };
  return ok();
}

/** The attachment that a paste carries, if any. */
export function getCopiedAttachment(clipboardData: DataTransfer) {
  return copied?.token === clipboardData.getData(clipboardType) ? copied : undefined;
}
