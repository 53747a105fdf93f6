/*
 * Renames, describes, deletes, copies, moves and shares files and folders of a drive. Each handler
 * first resolves the ids it is given through `driveAccess`, which demands read or write access
 * according to the action, and passes the items on to the drive store or its operations. Requests
 * for several items run inside `atomically`.
 */
import type { Person } from 'corvane-spec';
import { z } from 'zod';
import { findByEmail, staff } from '../directory/directory.ts';
import { netDisk } from '../drive/DriveStore.ts';
import {
  isSharedWith,
  requireReadableItem,
  requireWritableFolder,
  requireWritableItem,
} from '../drive/driveAccess.ts';
import { copyItem, editItem, moveItem } from '../drive/driveOperations.ts';
import { itemName, storage, toDrive } from '../drive/driveParameters.ts';
import { flag, type Handlers, handler, jsonText } from './Handler.ts';

/**
 * At least one item is required, so an empty selection is refused before a handler runs.
 */
const opTarget = jsonText(z.object({ items: z.array(z.string()).min(1) }));

/**
 * Serves two entries of the table, as files and folders are edited alike. `subject` and `summary`
 * are optional, and one that is left out reaches `editItem` as undefined.
 */
const saveItemInfo = handler(
  {
    ...storage,
    itemData: jsonText(
      z.object({
        id: z.string(),
        subject: itemName.optional(),
        summary: z.string().max(500).optional(),
      }),
    ),
  },
  ({ itemData: { id, subject, summary }, ...parameters }, { mailbox }) => {
    const item = requireWritableItem(mailbox, toDrive(parameters), id);
    editItem(mailbox.drive, item, { name: subject, description: summary });
    return {};
  },
);

export const driveChangeHandlers: Handlers = {
  DriveRenameFile: saveItemInfo,
  DriveSaveFolderInfo: saveItemInfo,

  /** Deleting what somebody else has shared only gives up the access to it. */
  DriveDeleteFiles: handler(
    { ...storage, opTarget, op: z.literal('delete_permanent') },
    (parameters, { mailbox }) => {
      const { drive, account } = mailbox;
      drive.atomically(() => {
        for (const id of parameters.opTarget.items) {
          const item = requireReadableItem(mailbox, id);
          // A recipient needs only read access to give up a share, which removes their own entry.
          // Anything else is really deleted and so requires write access.
          if (isSharedWith(mailbox, item)) drive.unshare(id, account.email);
          else drive.remove(requireWritableItem(mailbox, toDrive(parameters), id));
        }
      });
      return {};
    },
  ),

  DriveOperateFiles: handler(
    {
      ...storage,
      opTarget,
      opContext: jsonText(z.object({ ...storage, parentId: z.string() })),
      op: z.enum(['copy', 'move']),
    },
    ({ op, opTarget: { items }, opContext, ...source }, { mailbox }) => {
      // Two drives are involved: the outer parameters name the source and `opContext` the target.
      // The target is checked once, before any item is touched.
      const target = { ...toDrive(opContext), parentId: opContext.parentId };
      requireWritableFolder(mailbox, target);
      mailbox.drive.atomically(() => {
        for (const id of items) {
          // Copying leaves the original alone, so reading it is enough. Moving takes it away from
          // its place and needs write access there.
          if (op === 'copy') copyItem(mailbox, requireReadableItem(mailbox, id), target);
          else moveItem(mailbox, requireWritableItem(mailbox, toDrive(source), id), target);
        }
      });
      return {};
    },
  ),

  DriveShareFile: handler(
    {
      storageOwner: storage.storageOwner,
      storageType: z.literal(netDisk),
      shareObject: z.string(),
      addresses: jsonText(z.array(z.string()).min(1)),
      perm: z.literal('read-only'),
      isShare: flag,
    },
    ({ shareObject, addresses, isShare, ...parameters }, { mailbox }) => {
      const { id, owner } = requireWritableItem(mailbox, toDrive(parameters), shareObject);
      const successList: Pick<Person, 'email'>[] = [];
      const failList: Pick<Person, 'email'>[] = [];
      // Addresses are judged one by one. With a colleague, a stranger and the owner, the colleague
      // ends up in `successList` and the other two in `failList`, and the share with the colleague
      // stands.
      for (const email of addresses) {
        const colleague = findByEmail(staff, email);
        if (!colleague || colleague.email === owner) {
          failList.push({ email });
          continue;
        }
        if (isShare) mailbox.drive.share(id, colleague);
        else mailbox.drive.unshare(id, colleague.email);
        successList.push({ email });
      }
      // The message is empty when every address succeeded.
      const msg = failList.length > 0 ? 'Files can be shared with colleagues only.' : '';
      return { successList, failList, msg };
    },
  ),
};
