/*
 * Turns mail records into messages of a PST archive. `writeFolder` builds the folder tree first
 * and remembers which created folder belongs to which id; the `writeMail` that it hands back uses
 * this map, so no mail can be written before its folder exists. A mail then passes through the
 * folder lookup, the protection check and the conversion before it reaches `writeMessage`, and the
 * first failure comes back as an error result.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiAttachment, CoreApiMail } from 'corvane-incremental-sync';
import type { AttachmentSource, PstArchiveWriter, PstFolderRef, PstMessage } from 'pst-file-writer';
import type { ExportFolder } from './resolveExportFolders.ts';
import { toPstMessage } from './toPstMessage.ts';

export interface ExportedMail {
  folderId: string;
  mail: CoreApiMail;
}

export interface MailExportWriter {
  /** Creates the folders, which are ordered parent before child, below a new root folder. */
  writeFolder(
    folders: readonly ExportFolder[],
  ): Promise<EitherResult<{ writeMail(mail: ExportedMail): Promise<EitherResult<unknown>> }>>;
}

export interface PstMailExportWriterOptions {
  pst: Pick<PstArchiveWriter, 'root' | 'createFolder'>;
  rootFolderName: string;
  /** Whether the service has only the encrypted text of a mail. */
  hasEncryptedBody(mail: CoreApiMail): boolean;
  createAttachmentSource(
    request: ExportedMail & { attachment: CoreApiAttachment },
  ): AttachmentSource;
  writeMessage(request: {
    folder: PstFolderRef;
    message: PstMessage;
    sourceSubject: string | undefined;
  }): Promise<EitherResult<unknown>>;
}

export function createPstMailExportWriter({
  pst,
  rootFolderName,
  hasEncryptedBody,
  createAttachmentSource,
  writeMessage,
}: PstMailExportWriterOptions): MailExportWriter {
  return {
    async writeFolder(folders) {
      const root = pst.createFolder(pst.root, { name: rootFolderName });
      if (root.isErr()) return root;
      // An error ends the loop below, and no step here removes the folders created before it.
      const created = new Map<string, PstFolderRef>();
      for (const { id, parentId, name } of folders) {
        // A folder without a parent goes below the new root. For `a` then `b<a`, the second lookup
        // finds `a`; in the opposite order it finds nothing, and the export stops rather than
        // misplace `b`.
        const parent = parentId === undefined ? root.value : created.get(parentId);
        if (!parent) return invalidFolder('Export folders must be ordered parent before child');
        const folder = pst.createFolder(parent, { name });
        if (folder.isErr()) return folder;
        created.set(id, folder.value);
      }

      async function writeMail({ folderId, mail }: ExportedMail) {
        const folder = created.get(folderId);
        if (!folder)
          return invalidFolder('Message destination is outside the exported folder tree');
        // Checked before the conversion, so that no attachment source is created for a mail that
        // is refused.
        if (isProtected(mail) || hasEncryptedBody(mail)) {
          const code = GlobalErrCode.MAIL_EXPORT_ENCRYPTED_MAIL_UNSUPPORTED;
          return err({ code, reason: 'Encrypted mail export is not supported' });
        }
        const message = tryConvert(() =>
          toPstMessage(mail, (mail, attachment) =>
            createAttachmentSource({ mail, folderId, attachment }),
          ),
        );
        if (message.isErr()) return message;
        // The message's own subject is an empty string when the mail has none; `sourceSubject`
        // keeps that case apart as undefined.
        return writeMessage({ folder, message: message.value, sourceSubject: mail.subject });
      }
      return ok({ writeMail });
    },
  };
}

/**
 * A mail behind a password comes without its content, and must not pass for exported. Others may not be
 * passed on, which nothing would prevent in a file.
 */
function isProtected({ extendHeaders, confidentialityForSave }: CoreApiMail): boolean {
  // One of the three marks is enough. A mail that lacks the headers and the confidentiality record
  // counts as unprotected.
  return (
    Boolean(confidentialityForSave?.operationForbidden) ||
    extendHeaders?.['x-tervix-p2p-encryption'] === '1' ||
    extendHeaders?.['x-tervix-action-type'] === 'inputPassword'
  );
}

/** The service's records are not validated, and a malformed one must cost only that mail. */
function tryConvert(convert: () => PstMessage): EitherResult<PstMessage> {
  // The conversion is synchronous, so this also catches what `createAttachmentSource` throws, but
  // not a failure while an attachment is read later.
  try {
    return ok(convert());
  } catch (cause) {
    const code = GlobalErrCode.PST_WRITER_INVALID_MESSAGE;
    return err({ code, reason: 'The mail record is malformed', cause });
  }
}

function invalidFolder(reason: string) {
  return err({ code: GlobalErrCode.PST_WRITER_INVALID_FOLDER_REFERENCE, reason });
}
