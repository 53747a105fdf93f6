/*
 * Saves an attachment into a drive folder and announces the file on the event bus. The folder's
 * files of that name are listed before anything is sent, and a failed listing ends the call. The
 * creation guard then gets one function that looks for a file added since and one that saves,
 * which sends no request if it is given the id of an existing file.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import type { AttachmentEntry } from 'corvane-request-routes';
import { CreationGuard } from '../base/CreationGuard.ts';
import { type IsAdded, noteItems } from '../base/noteItems.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { NetDriveType } from '../drive/driveTypes.ts';
import { isNamedAfter, listNamesakes } from '../drive/listNamesakes.ts';

/**
 * Shared by all calls in this module, whichever SDK instance they come from.
 */
const savings = new CreationGuard<IsAdded>();

/** Copies an attachment of a mail or an event into a folder of the user's own drive. */
export async function saveToNetDrive(
  { requestClient, globalEventBus, getUserSettingField }: SdkDeps,
  params: {
    netDriveFolderId: string;
    attachment: Pick<AttachmentEntry, 'fileName' | 'attachmentId' | 'objectId' | 'objectType'>;
  },
): Promise<EitherResult<undefined>> {
  const { netDriveFolderId: folderId, attachment } = params;
  const owner = await getUserSettingField('email');
  const token = (await getUserSettingField('attachToken')) ?? '';
  const folder = { owner, driveType: NetDriveType.NetDisk, folderId };
  // Used twice: for the state before saving, and by find for the state after it.
  const list = () => listNamesakes({ requestClient }, folder, [attachment.fileName]);
  const noted = await noteItems(list);
  if (noted.isErr()) return noted;
  // Two different attachments named 'a.pdf' that go to the same folder differ in content but are
  // equal as lookalikes, which hold only the folder and the name.
  const saved = await savings.create(globalEventBus, {
    content: JSON.stringify([folderId, attachment]),
    lookalikes: JSON.stringify([folderId, attachment.fileName]),
    sent: noted.value,
    // A matching name isn't enough, since the folder may have held such a file before. A failed
    // listing stays an error rather than counting as nothing found.
    find: async (isAdded) =>
      (await list()).applyOnOk(
        (items) =>
          items?.find((item) => isAdded(item) && isNamedAfter(item, attachment.fileName))?.id,
      ),
    save: async (fileId) =>
      fileId !== undefined
        ? ok({ fileId })
        : requestClient.request('AttachmentSaveToNetDrive', {
            ow: owner,
            s: token,
            pa: folderId,
            rn: '1',
            n: attachment.fileName,
            c: 'json',
            e: owner,
            f: attachment.attachmentId,
            m: attachment.objectId,
            t: attachment.objectType === 'corvane_mt_calendar' ? '3' : '0',
          }),
  });
  // Returns before the event, so listeners hear only of files that have an id.
  if (saved.isErr()) return saved;
  const added = { ...folder, fileId: saved.value.fileId };
  globalEventBus.emit('DriveFilesAdd', { files: [added] });
  return ok();
}
