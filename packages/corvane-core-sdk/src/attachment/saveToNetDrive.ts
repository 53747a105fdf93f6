import { type EitherResult, ok } from 'corvane-err-utils';
import type { AttachmentEntry } from 'corvane-request-routes';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { NetDriveType } from '../drive/driveTypes.ts';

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
  const response = await requestClient.request('AttachmentSaveToNetDrive', {
    ow: owner,
    s: (await getUserSettingField('attachToken')) ?? '',
    pa: folderId,
    rn: '1',
    n: attachment.fileName,
    c: 'json',
    e: owner,
    f: attachment.attachmentId,
    m: attachment.objectId,
    t: attachment.objectType === 'corvane_mt_calendar' ? '3' : '0',
  });
  if (response.isErr()) return response;
  const { fileId } = response.value;
  const added = { fileId, owner, driveType: NetDriveType.NetDisk, folderId };
  globalEventBus.emit('DriveFilesAdd', { files: [added] });
  return ok();
}
