/*
 * Decides what the user of a mailbox may do with drives, items and folders. Write access follows
 * from ownership by the user or one of the user's groups, while a share grants reading only and
 * extends to what lies below the shared item. `findReadableItem` returns undefined on failure,
 * whereas the `require` functions throw a refusal.
 */
import { findByEmail } from '../directory/directory.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Drive, type DriveFolder, type DriveItem, rootFolderId } from './DriveStore.ts';

function isGroupMember({ account, mailGroups }: Mailbox, groupEmail: string): boolean {
  return Boolean(findByEmail(mailGroups.groupsOf(account.email), groupEmail));
}

/** Users may change their own drives and those of their groups. */
function mayWrite(mailbox: Mailbox, owner: string): boolean {
  return owner === mailbox.account.email || isGroupMember(mailbox, owner);
}

/**
 * Looks at the item's own recipients only. Shares inherited from a folder are found by
 * `findReadableItem`, which asks this for the whole chain.
 */
export function isSharedWith({ drive, account }: Mailbox, { id }: DriveItem): boolean {
  return drive.recipientsOf(id).some(({ email }) => email === account.email);
}

/** An item of a drive that the user may change, or one at or below an item shared with the user. */
export function findReadableItem(mailbox: Mailbox, id: string): DriveItem | undefined {
  const item = mailbox.drive.find(id);
  if (!item || mayWrite(mailbox, item.owner)) return item;
  return mailbox.drive.chainOf(item).some((each) => isSharedWith(mailbox, each)) ? item : undefined;
}

export function requireDrive(mailbox: Mailbox, { owner }: Pick<Drive, 'owner'>): void {
  if (mayWrite(mailbox, owner)) return;
  throw new ServiceRefusal('drive.forbidden', 'You have no access to this drive.');
}

export function requireReadableItem(mailbox: Mailbox, id: string): DriveItem {
  const item = findReadableItem(mailbox, id);
  // An item that exists but isn't readable gets the same refusal as a missing one, so the answer
  // doesn't reveal which it is.
  if (!item) throw new ServiceRefusal('drive.itemNotFound', 'This item no longer exists.');
  return item;
}

export function requireWritableItem(mailbox: Mailbox, drive: Drive, id: string): DriveItem {
  const item = requireReadableItem(mailbox, id);
  // The readable check has already passed, so this message names the item only to someone who may
  // see it.
  if (!mayWrite(mailbox, item.owner)) {
    throw new ServiceRefusal('drive.readOnly', '“{0}” is shared with you read-only.', item.name);
  }
  if (!isInDrive(item, drive)) {
    throw new ServiceRefusal('drive.itemNotFound', 'This item is in another drive.');
  }
  return item;
}

export function requireWritableFolder(mailbox: Mailbox, folder: DriveFolder): void {
  requireDrive(mailbox, folder);
  // The root is accepted by its id alone, without an item lookup.
  if (folder.parentId === rootFolderId) return;
  const item = mailbox.drive.find(folder.parentId);
  // A null `uploadId` marks a folder. The strict comparison also turns away a missing item, for
  // which the left side is undefined.
  if (item?.uploadId === null && isInDrive(item, folder)) return;
  throw new ServiceRefusal('drive.folderNotFound', 'This folder no longer exists.');
}

export function isInDrive(item: Drive, { owner, storageType }: Drive): boolean {
  return item.owner === owner && item.storageType === storageType;
}
