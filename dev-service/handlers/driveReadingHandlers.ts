/*
 * Answers what a client may read about drives: listings, used space, folder and file details,
 * paths and the expiry of links. Listings turn the client's condition into one `DriveQuery`
 * through `toQuery`, after `requireDrive` has checked the drive itself. Single items are resolved
 * through `driveAccess`, so what others have shared is found as well.
 */
import { randomUUID } from 'node:crypto';
import { personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { type Drive, type DriveQuery, rootFolderId, transferStation } from '../drive/DriveStore.ts';
import {
  findReadableItem,
  requireDrive,
  requireReadableItem,
  requireWritableItem,
} from '../drive/driveAccess.ts';
import { capacityOf, sizeOf } from '../drive/driveOperations.ts';
import { storage, toDrive } from '../drive/driveParameters.ts';
import { linkExpiry } from '../drive/linkExpiry.ts';
import { packageRecord } from '../drive/zipFolder.ts';
import { inEachCase } from '../mailbox/Condition.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { toDriveFileItem, toTemporaryFile } from '../wire/driveRecords.ts';
import { toDisplayTime } from '../wire/toDisplayTime.ts';
import { type Handlers, handler, jsonText, number } from './Handler.ts';

/**
 * Not the id of a stored folder: `toQuery` compares it before looking anything up, and an item
 * lookup would fail.
 */
const sharedInParentId = '/#user/fromshare/';
const sharedOutTagId = '10';

/**
 * The first shape that fits wins, so `keywords` takes precedence over `tagId`, and that over
 * `parentId`.
 */
const listCondition = z.union([
  z.object({ keywords: z.tuple([z.string()]) }),
  z.object({ tagId: z.literal(sharedOutTagId) }),
  z.object({ parentId: z.string() }),
]);

/**
 * Translates a listing condition into the store's filter. The checks run from the special cases to
 * the plain folder, so the reserved parent id must be caught before the lookup of an item.
 */
function toQuery(
  mailbox: Mailbox,
  drive: Drive,
  where: z.output<typeof listCondition>,
): DriveQuery {
  if ('keywords' in where) {
    // The filter's value is a string, so the variants from `inEachCase` travel as JSON.
    const value = JSON.stringify(inEachCase(where.keywords[0]));
    return { ...drive, filter: 'keyword', value };
  }
  if ('tagId' in where) return { ...drive, filter: 'sharedBy', value: drive.owner };
  if (where.parentId === sharedInParentId) {
    return { ...drive, filter: 'sharedWith', value: drive.owner };
  }
  // A folder that is shared with the user lies in its owner's drive.
  const { owner, storageType } =
    where.parentId === rootFolderId ? drive : requireReadableItem(mailbox, where.parentId);
  // Owner and storage are those of the folder, not of the request. If Ben opens a folder that Ann
  // shared, the query runs on Ann's drive. The root is no item of its own and keeps the requested
  // drive.
  return { owner, storageType, filter: 'folder', value: where.parentId };
}

const listByOffset = handler(
  {
    ...storage,
    query: jsonText(listCondition),
    offset: number.int().min(0),
    length: number.int().min(1).max(200),
  },
  ({ query, offset, length, ...parameters }, call) => {
    const { mailbox } = call;
    const drive = toDrive(parameters);
    // The drive must be open to the user even when the condition later leads to a folder in
    // another one.
    requireDrive(mailbox, drive);
    const page = mailbox.drive.list(toQuery(mailbox, drive, query), { offset, length });
    const dataList = page.items.map((item) => toDriveFileItem(item, call));
    return { dataList, total: page.total };
  },
);

/** The gateway's list of the transfer station, which pages by a cursor. */
const listTransferStation = handler(
  {
    storageOwner: storage.storageOwner,
    cursor: number.int().min(0).default(0),
    size: number.int().min(1).max(200),
  },
  ({ storageOwner: owner, cursor: offset, size: length }, { mailbox }) => {
    const drive = { owner, storageType: transferStation };
    requireDrive(mailbox, drive);
    // The transfer station is listed from its root only, so no condition is taken from the client.
    const query = toQuery(mailbox, drive, { parentId: rootFolderId });
    const { items, total } = mailbox.drive.list(query, { offset, length });
    // With 45 items and a size of 20, the cursors run "20", "40" and then undefined, as 40 + 20 is
    // not below 45. A last page that is exactly full yields no further cursor either.
    const hasMore = offset + length < total;
    const nextCursor = hasMore ? String(offset + length) : undefined;
    return { items: items.map(toTemporaryFile), hasMore, nextCursor };
  },
);

export const driveReadingHandlers: Handlers = {
  BatchGetBigAttachItem: handler({ attachmentId: z.string() }, ({ attachmentId }, { mailbox }) => {
    // The id may be the key of a link or that of an item. The key is tried first and needs no
    // access to the item; the second way finds only what the user may read.
    const item =
      mailbox.drive.findByLinkKey(attachmentId) ?? findReadableItem(mailbox, attachmentId);
    // The link of a deleted file leads nowhere any more.
    return item ? linkExpiry(item) : { expiresInSeconds: 0 };
  }),

  // Two kinds of client share this name. Whether `query` is present picks the handler, which then
  // validates the untouched parameters itself.
  DriveQueryFileList: (parameters, call) =>
    ('query' in parameters ? listByOffset : listTransferStation)(parameters, call),

  DriveGetStorageInfo: handler(storage, (parameters, { mailbox }) => {
    const drive = toDrive(parameters);
    requireDrive(mailbox, drive);
    return { data: { capacity: capacityOf(drive), used: mailbox.drive.usedBytes(drive) } };
  }),

  DriveQueryFolderInfo: handler({ ...storage, itemId: z.string() }, ({ itemId }, call) => {
    const { mailbox } = call;
    // Read access suffices, so the recipient of a shared folder sees its details too.
    const folder = requireReadableItem(mailbox, itemId);
    return {
      data: {
        subject: folder.name,
        summary: folder.description,
        subItemSize: sizeOf(mailbox.drive, folder),
        subItemCount: mailbox.drive.descendantsOf(folder).length,
        clientExtraInfo: {
          encFullDisplayTime: toDisplayTime(folder.updatedAt, call),
          encCreateDisplayTime: toDisplayTime(folder.createdAt, call),
        },
      },
    };
  }),

  DriveQueryFileInfo: handler({ ...storage, itemId: z.string() }, (parameters, { mailbox }) => {
    // Write access is required because the answer names everybody the file is shared with.
    const { id } = requireWritableItem(mailbox, toDrive(parameters), parameters.itemId);
    const aclList = mailbox.drive
      .recipientsOf(id)
      .map((person) => ({ rcp: personToProfile(person) }));
    // A file shared with nobody has no `shareInfo` at all, rather than an empty list.
    return { data: aclList.length > 0 ? { shareInfo: { aclList } } : {} };
  }),

  DriveGetFolderPath: handler(
    { ...storage, funcName: z.literal('diskGetAncestors'), parameters: z.string() },
    ({ parameters: folderId }, { mailbox }) => ({
      data: mailbox.drive
        .chainOf(requireReadableItem(mailbox, folderId))
        .filter(({ id }) => findReadableItem(mailbox, id))
        .map(({ id, name }) => ({ id, subject: name })),
    }),
  ),

  DriveGetPackageId: handler(
    {
      ...storage,
      funcName: z.literal('diskPreparePackage'),
      parameters: jsonText(z.tuple([z.string()])),
    },
    ({ parameters: [folderId] }, { mailbox }) => {
      const packageId = randomUUID();
      // The folder is checked while the arguments are evaluated, so a refusal leaves no record
      // behind. The record holds only the folder's id under the new package id; nothing is packed
      // yet.
      mailbox.records.write(packageRecord(packageId), requireReadableItem(mailbox, folderId).id);
      return { data: packageId };
    },
  ),
};
