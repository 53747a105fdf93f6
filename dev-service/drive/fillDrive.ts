/*
 * Creates many files cheaply by letting them all refer to one upload. The folder passes the usual
 * checks, but the files go straight to the store, without the space and name checks of `addFile`.
 */
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { netDisk, rootFolderId } from './DriveStore.ts';
import { addFolder } from './driveOperations.ts';

/** Creates a folder of small numbered files in the account's drive, and returns its id. */
export function fillDrive(mailbox: Mailbox, folderName: string, count: number): string {
  const { drive, account } = mailbox;
  const own = { owner: account.email, storageType: netDisk };
  const { id: parentId } = addFolder(mailbox, { ...own, parentId: rootFolderId }, folderName);
  const content = 'Gate log\n';
  // The string length equals the byte count only while the text is plain ASCII.
  const size = content.length;
  const file = { ...own, parentId, size, uploadId: drive.uploads.create(size, content) };
  const creator = { name: account.displayName, email: account.email };
  drive.atomically(() => {
    for (let index = 1; index <= count; index++) {
      // Five digits keep the order by name equal to the order by number, up to 99999.
      drive.add({ ...file, name: `Log ${`${index}`.padStart(5, '0')}.txt` }, creator);
    }
  });
  return parentId;
}
