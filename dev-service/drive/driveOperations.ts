/*
 * Adds, edits, copies and moves the items of drives. The checks for space, names and nesting come
 * before the first write of an operation. Only the two adding functions check access to the
 * folder; editing, copying and moving leave that to their caller. A name chosen for a new folder
 * or a rename is refused if taken, whereas added, copied and moved items get a numbered name
 * instead.
 */
import { parse } from 'node:path/posix';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import {
  type Drive,
  type DriveFolder,
  type DriveItem,
  type DriveStore,
  type NewDriveItem,
  transferStation,
} from './DriveStore.ts';
import { isInDrive, requireWritableFolder } from './driveAccess.ts';

const gibibyte = 1024 ** 3;

export const capacityOf = ({ storageType }: Drive) =>
  (storageType === transferStation ? 16 : 8) * gibibyte;

const userOf = ({ account }: Mailbox) => ({ name: account.displayName, email: account.email });

/** Adds a file under its name or, if that is taken, under a numbered one. */
export function addFile(mailbox: Mailbox, file: NewDriveItem): DriveItem {
  const { drive } = mailbox;
  requireWritableFolder(mailbox, file);
  requireSpace(drive, file, file.size);
  return drive.add({ ...file, name: findFreeName(drive, file, file) }, userOf(mailbox));
}

export function addFolder(mailbox: Mailbox, parent: DriveFolder, name: string): DriveItem {
  requireWritableFolder(mailbox, parent);
  requireFreeName(mailbox.drive, parent, name);
  // A folder has no upload and a size of 0, so it takes up none of the drive's capacity.
  return mailbox.drive.add({ ...parent, name, size: 0, uploadId: null }, userOf(mailbox));
}

export function editItem(
  drive: DriveStore,
  item: DriveItem,
  { name = item.name, description = item.description }: { name?: string; description?: string },
): void {
  // An unchanged name isn't checked again, so editing only the description can't be refused
  // because of the name.
  if (name !== item.name) requireFreeName(drive, item, name, item.id);
  drive.update({ ...item, name, description, updatedAt: Date.now() });
}

export function copyItem(mailbox: Mailbox, item: DriveItem, target: DriveFolder): void {
  const { drive } = mailbox;
  // Without this check, a folder copied into itself would find its new copy among its children,
  // and the recursion would not end.
  requireOutside(drive, item, target);
  requireSpace(drive, target, sizeOf(drive, item));
  function copy(source: DriveItem, place: DriveFolder) {
    const name = findFreeName(drive, place, source);
    // `place` is spread after `source`, so it overrides the owner, storage type and parent. The
    // upload id is kept, so the copy refers to the same content file.
    const { id } = drive.add({ ...source, ...place, name, createdAt: Date.now() }, userOf(mailbox));
    for (const child of drive.childrenOf(source)) copy(child, { ...place, parentId: id });
  }
  copy(item, target);
}

export function moveItem({ drive }: Mailbox, item: DriveItem, target: DriveFolder): void {
  const staysInDrive = isInDrive(item, target);
  // Going on would find the item's own name taken and rename it to a numbered one.
  if (staysInDrive && item.parentId === target.parentId) return;
  requireOutside(drive, item, target);
  if (!staysInDrive) {
    // Space matters only between drives, since a move within one leaves its total unchanged.
    requireSpace(drive, target, sizeOf(drive, item));
    // Every item carries its own owner and storage type, so the descendants must be updated along
    // with the folder. Shares don't survive the change of drive.
    for (const each of [item, ...drive.descendantsOf(item)]) {
      drive.update({ ...each, owner: target.owner, storageType: target.storageType });
      drive.unshare(each.id);
    }
  }
  drive.update({ ...item, ...target, name: findFreeName(drive, target, item) });
}

export function sizeOf(drive: DriveStore, item: DriveItem): number {
  return drive.descendantsOf(item).reduce((sum, { size }) => sum + size, item.size);
}

function requireSpace(drive: DriveStore, target: Drive, bytes: number): void {
  // Filling a drive exactly is allowed: with 7 of 8 GiB used, one more GiB still fits.
  if (drive.usedBytes(target) + bytes <= capacityOf(target)) return;
  throw new ServiceRefusal('drive.full', 'There is not enough space in this drive.');
}

function requireOutside(drive: DriveStore, item: DriveItem, { parentId }: DriveFolder): void {
  const folder = drive.find(parentId);
  // The root has no item, so it can't lie inside anything and passes.
  if (!folder || drive.chainOf(folder).every(({ id }) => id !== item.id)) return;
  throw new ServiceRefusal('drive.intoItself', "“{0}” can't be put inside itself.", item.name);
}

function requireFreeName(drive: DriveStore, folder: DriveFolder, name: string, ownId?: string) {
  if (/[\\/]|^\.+$/.test(name)) {
    const message = "A name can't contain slashes or consist of dots only.";
    throw new ServiceRefusal('drive.invalidName', message);
  }
  const holder = drive.findByName(folder, name);
  if (!holder || holder.id === ownId) return;
  throw new ServiceRefusal('drive.nameTaken', '“{0}” already exists in this folder.', name);
}

function findFreeName(drive: DriveStore, folder: DriveFolder, item: NewDriveItem): string {
  // Slashes are replaced rather than refused here, so `a/b.txt` becomes `a_b.txt`.
  const wanted = item.name.replace(/[\\/]/g, '_');
  // Only files have an extension to keep. A second `report.txt` becomes `report (2).txt` and a
  // third `report (3).txt`, while a second folder `v1.2` becomes `v1.2 (2)`.
  const { name: stem, ext } = item.uploadId ? parse(wanted) : { name: wanted, ext: '' };
  let name = wanted;
  for (let copy = 2; drive.findByName(folder, name); copy++) name = `${stem} (${copy})${ext}`;
  return name;
}
