import type { DriveFileItem } from 'corvane-request-routes';
import { dayjs } from 'corvane-utils';
import { encode } from 'html-entities';
import { type DriveItem, type DriveStore, transferStation } from '../drive/DriveStore.ts';

const transferLifetimeMs = 30 * 24 * 60 * 60 * 1000;

export const toDisplayTime = (time: number) => encode(dayjs(time).format('D MMM YYYY, HH:mm'));

export function toDriveFileItem(drive: DriveStore, item: DriveItem): DriveFileItem {
  const remainTime = item.createdAt + transferLifetimeMs - Date.now();
  return {
    id: item.id,
    subject: item.name,
    size: item.size,
    clientExtraInfo: { encFullDisplayTime: toDisplayTime(item.updatedAt) },
    ...(item.storageType === transferStation && { remainTime }),
    owner: item.owner,
    parentId: item.parentId,
    path: ['', ...drive.chainOf(item).map(({ name }) => name)].join('/'),
    isDir: item.uploadId === null,
    creator: { displayName: item.creatorName, displayEmail: item.creatorEmail },
  };
}
