import { z } from 'zod';
import { rootFolderId } from '../drive/DriveStore.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Handlers, handler, jsonText, number } from './Handler.ts';

const maxFileSize = 5 * 1024 ** 3;

const uploadedFile = z.object({
  isDir: z.literal(false),
  fileInfo: z.object({ uploadId: z.string() }),
  subject: z.string().min(1),
  parentId: z.string(),
});

/** Starting and finishing a drive upload. The blocks go to `interfaces/driveFiles.ts`. */
export const driveUploadHandlers: Handlers = {
  AttachmentCreateFile: handler({ size: number.int().positive() }, ({ size }, { mailbox }) => {
    if (size > maxFileSize) throw new ServiceRefusal('6', 'The file is too large.');
    return { code: '0', uploadid: mailbox.drive.createUpload(size) };
  }),

  MMSSaveMimeItem: handler(
    {
      storageOwner: z.string(),
      storageType: z.enum(['corvane_mt_netdisk', 'corvane_mt_tempfilespace']),
      itemData: jsonText(uploadedFile),
    },
    ({ storageOwner, storageType, itemData }, { mailbox, mailboxOf }) => {
      const { drive } = mailbox;
      const { fileInfo, subject: name, parentId } = itemData;
      if (mailboxOf(storageOwner) !== mailbox) {
        throw new ServiceRefusal('drive.forbidden', 'You have no access to this drive.');
      }
      if (parentId !== rootFolderId && drive.find(parentId)?.uploadId !== null) {
        throw new ServiceRefusal('drive.folderNotFound', 'This folder no longer exists.');
      }
      const upload = drive.findUpload(fileInfo.uploadId);
      if (!upload || !drive.isComplete(upload)) {
        throw new ServiceRefusal('drive.uploadIncomplete', 'The file was not uploaded completely.');
      }
      const { id } = drive.add({
        storageType,
        parentId,
        name,
        size: upload.size,
        uploadId: upload.id,
      });
      return { data: { id } };
    },
  ),
};
