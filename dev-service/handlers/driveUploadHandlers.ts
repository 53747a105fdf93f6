/*
 * Brings new items into a drive: it reserves uploads, saves folders and finished uploads, and
 * copies mail attachments. A client's own file takes two calls, since the first returns an upload
 * id and the later save is refused until `uploads` counts that upload as complete. The attachment
 * path creates its upload with the content already in it, so it goes straight on to `addFile`.
 */
import { z } from 'zod';
import { netDisk } from '../drive/DriveStore.ts';
import { addFile, addFolder } from '../drive/driveOperations.ts';
import { itemName, storage, toDrive } from '../drive/driveParameters.ts';
import { findDownload } from '../interfaces/files.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { replyToEvent } from './calendar/eventHandlers.ts';
import { type Handlers, handler, jsonText, number } from './Handler.ts';

const maxFileSize = 5 * 1024 ** 3;

const place = { subject: itemName, parentId: z.string() };
const newItem = z.discriminatedUnion('isDir', [
  z.object({ ...place, isDir: z.literal(true) }),
  z.object({ ...place, isDir: z.literal(false), fileInfo: z.object({ uploadId: z.string() }) }),
]);

/** Creates a folder, or turns a complete upload into a file. */
const saveDriveItem = handler(
  { ...storage, itemData: jsonText(newItem) },
  ({ itemData, ...parameters }, { mailbox }) => {
    const { subject: name, parentId } = itemData;
    const folder = { ...toDrive(parameters), parentId };
    if (itemData.isDir) return { data: { id: addFolder(mailbox, folder, name).id } };
    const { uploads } = mailbox.drive;
    const upload = uploads.find(itemData.fileInfo.uploadId);
    // An unknown id gets the same refusal as an unfinished upload, before the drive changes.
    if (!upload || !uploads.isComplete(upload)) {
      throw new ServiceRefusal('drive.uploadIncomplete', 'The file was not uploaded completely.');
    }
    const { id } = addFile(mailbox, { ...folder, name, size: upload.size, uploadId: upload.id });
    return { data: { id } };
  },
);

/** How new items enter a drive. The blocks of an upload go to `interfaces/driveFiles.ts`. */
export const driveUploadHandlers: Handlers = {
  AttachmentCreateFile: handler({ size: number.int().positive() }, ({ size }, { mailbox }) => {
    // Exactly 5 GiB (5,368,709,120 bytes) still passes; one byte more is refused before an upload
    // is created.
    if (size > maxFileSize) throw new ServiceRefusal('6', 'The file is too large.');
    return { code: '0', uploadid: mailbox.drive.uploads.create(size) };
  }),

  MMSSaveMimeItem: (parameters, call) =>
    (parameters.storageType === replyToEvent.storageType ? replyToEvent : saveDriveItem)(
      parameters,
      call,
    ),

  AttachmentSaveToNetDrive: handler(
    {
      ow: storage.storageOwner,
      pa: z.string(),
      s: z.string(),
      e: z.string(),
      m: z.string(),
      f: z.string(),
      n: itemName,
      t: z.enum(['0', '3']),
    },
    async ({ ow: owner, pa: parentId, s: token, ...source }, { mailbox, accounts }) => {
      // An account that is not found yields undefined, which never equals the string token, so
      // that case is refused too.
      if (accounts.find(mailbox.account.email)?.secret !== token) {
        throw new ServiceRefusal('15', 'The token is not valid.');
      }
      // The fields left in `source` keep their short names because they become the query that
      // `findDownload` reads.
      const file = await findDownload(mailbox, new URLSearchParams(source));
      if (!file) throw new ServiceRefusal('4', 'There is no such file.');
      const { content } = file;
      // A missing or zero `size` falls back to the content's length. With a size of 10 and 4 bytes
      // of content, the buffer holds the content twice and then its first 2 bytes.
      const size = ('size' in file && file.size) || content.length;
      // A generated attachment repeats its content up to its size.
      const uploadId = mailbox.drive.uploads.create(size, Buffer.alloc(size, content));
      const folder = { owner, storageType: netDisk, parentId };
      return { fileId: addFile(mailbox, { ...folder, name: source.n, size, uploadId }).id };
    },
  ),
};
