/*
 * Writes items of the drive in two forms: a flat one for temporary files, and the one that the
 * request routes define. In both, an item without an upload id is a folder.
 */
import type { DriveFileItem } from 'corvane-request-routes';
import { type DriveItem, transferStation } from '../drive/DriveStore.ts';
import { remainTimeOf } from '../drive/linkExpiry.ts';
import type { Call } from '../handlers/Handler.ts';
import { toDisplayTime } from './toDisplayTime.ts';

export function toTemporaryFile(item: DriveItem) {
  const { id, name, size, parentId, updatedAt: modifiedTime } = item;
  const type = item.uploadId === null ? 'FOLDER' : 'FILE';
  // Rounds down to whole seconds: 90,500 becomes 90.
  const expiresInSeconds = Math.floor(remainTimeOf(item) / 1000);
  return { id, name, size, parentId, modifiedTime, type, expiresInSeconds };
}

/**
 * The remaining time is undivided here, and present only for items in the transfer station. The
 * empty first part gives the path its leading slash: a chain of "a" and "b" becomes "/a/b".
 */
export function toDriveFileItem(item: DriveItem, call: Call): DriveFileItem {
  return {
    id: item.id,
    subject: item.name,
    size: item.size,
    clientExtraInfo: { encFullDisplayTime: toDisplayTime(item.updatedAt, call) },
    ...(item.storageType === transferStation && { remainTime: remainTimeOf(item) }),
    owner: item.owner,
    parentId: item.parentId,
    path: ['', ...call.mailbox.drive.chainOf(item).map(({ name }) => name)].join('/'),
    isDir: item.uploadId === null,
    creator: { displayName: item.creatorName, displayEmail: item.creatorEmail },
  };
}
