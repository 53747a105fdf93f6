/*
 * Lists, creates, changes, removes and shares the calendars of a mailbox. A stored folder is
 * either the viewer's own or a subscription, whose `source` names the owner and id of somebody
 * else's calendar. Subscriptions are checked when they are made; changing who may see a calendar
 * is open to its owner alone. Each change is saved through `call.calendars`, and a change of
 * access is then pushed to the subscribers, so the save has to come before the push.
 */
import { randomBytes } from 'node:crypto';
import {
  CalendarFolderPermission,
  CommonMethodFuncName,
  DefaultCalendarFolderId,
} from 'corvane-interface';
import { z } from 'zod';
import { createFolder, type FolderPlace, type StoredFolder } from '../../calendar/CalendarStore.ts';
import { sendShareMail } from '../../calendar/calendarMails.ts';
import { pushCalendarChange } from '../../calendar/eventChanges.ts';
import { instanceOf } from '../../calendar/occurrences.ts';
import { deleteInstance, hasCalendar } from '../../calendar/scheduling.ts';
import { displayNameOf, toRpcFolder } from '../../calendar/wireRecords.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { type Call, flag, type Handlers, jsonText } from '../Handler.ts';
import { calendarHandler } from './calendarStore.ts';

const color = z.string().regex(/^#[\da-f]{6}$/i);
/**
 * Trimming comes before the length check, so a name of nothing but spaces is refused.
 */
const name = z.string().trim().min(1).max(200);
const permission = z.enum(CalendarFolderPermission);

/**
 * The union takes the first shape that fits. Input with a complete subscription and a `name`
 * therefore becomes a subscription, and the name is dropped.
 */
const newFolder = z.union([
  z.object({
    storageDesc: z.object({ owner: z.string().toLowerCase() }),
    storageFolderId: z.string(),
    color,
    selected: z.boolean(),
  }),
  z.object({ name, color, selected: z.boolean() }),
]);

/**
 * An entry with a `source` only points at somebody else's calendar, so it cannot carry permissions
 * of its own.
 */
function requireOwnFolder({ mailbox }: Call, id: string): StoredFolder {
  const { entry } = mailbox.calendar.requireFolder(id);
  if (!entry.source) return entry;
  throw new ServiceRefusal('calendar.accessDenied', 'Only its owner can share a calendar.');
}

/** Those who show a calendar may now see more or less of it. */
function pushAccessChange(call: Call, place: FolderPlace): void {
  // The pushed id is that of the subscriber's own entry, not the id of the shared calendar, which
  // the subscriber's folder list does not use.
  for (const { owner, id } of call.calendars.subscriptionsTo(place)) {
    pushCalendarChange(call, owner, { folderId: id });
  }
}

/**
 * Yields the fields that make a new folder a subscription. A missing calendar, a forbidden one and
 * the viewer's own all get the same refusal.
 */
function describeSubscription(call: Call, source: FolderPlace) {
  const { calendar } = call.mailbox;
  const shared = hasCalendar(call, source.owner) && call.calendars.findFolder(source);
  const isOpen = calendar.permissionOn(source) !== CalendarFolderPermission.Forbidden;
  if (!shared || !isOpen || source.owner === calendar.viewer) {
    throw new ServiceRefusal('calendar.notShared', 'This calendar is not shared with you.');
  }
  const owner = displayNameOf(source.owner);
  const existing = call.calendars.subscriptionsTo(source).find((f) => f.owner === calendar.viewer);
  // A main calendar goes by its owner's name alone. One named "Team" that belongs to Ann becomes
  // "Team (Ann)".
  const name = source.id === DefaultCalendarFolderId ? owner : `${shared.name} (${owner})`;
  // An existing subscription is spread last, so its name and id win over the new ones. Subscribing
  // twice thus saves the same folder again instead of adding a second.
  return { name, source, ...existing };
}

export const folderHandlers: Handlers = {
  CalendarQueryCalendarFolders: calendarHandler(
    { funcName: z.literal(CommonMethodFuncName.CalendarListFolder) },
    (_, { mailbox }) => ({ data: mailbox.calendar.folders().map(toRpcFolder) }),
  ),

  CalendarAddFolder: calendarHandler(
    {
      funcName: z.literal(CommonMethodFuncName.CalendarCreateFolder),
      parameters: jsonText(newFolder),
    },
    ({ parameters: added }, call) => {
      const { calendar } = call.mailbox;
      // The random id is overridden by that of an existing subscription, while the colour and
      // selection follow the spread and so come from the request.
      const folder = createFolder({
        owner: calendar.viewer,
        id: randomBytes(6).toString('hex'),
        ...('storageDesc' in added
          ? describeSubscription(call, {
              owner: added.storageDesc.owner,
              id: added.storageFolderId,
            })
          : { name: added.name }),
        color: added.color,
        selected: added.selected,
      });
      call.calendars.saveFolder(folder);
      return { data: toRpcFolder(calendar.requireFolder(folder.id)) };
    },
  ),

  CalendarUpdateFolder: calendarHandler(
    {
      funcName: z.literal(CommonMethodFuncName.CalendarUpdateFolder),
      parameters: jsonText(
        z.object({
          id: z.string(),
          name,
          color,
          selected: z.boolean(),
          shareInfo: z.object({ defaultPerm: permission }).optional(),
        }),
      ),
    },
    ({ parameters: { shareInfo, ...fields } }, call) => {
      // Renaming, recolouring and selecting are allowed for subscriptions too; only `shareInfo`
      // calls for ownership.
      const folder = shareInfo
        ? requireOwnFolder(call, fields.id)
        : call.mailbox.calendar.requireFolder(fields.id).entry;
      // Later spreads win: the stored entry keeps its grants and source, the request replaces the
      // plain fields, and a missing `shareInfo` adds nothing.
      call.calendars.saveFolder({ ...folder, ...fields, ...shareInfo });
      if (shareInfo) pushAccessChange(call, folder);
      return {};
    },
  ),

  CalendarRemoveFolder: calendarHandler(
    { funcName: z.literal(CommonMethodFuncName.CalendarRemoveFolder), parameters: z.string() },
    ({ parameters: id }, call) => {
      if (id === DefaultCalendarFolderId) {
        throw new ServiceRefusal('calendar.defaultFolder', 'Your main calendar cannot be removed.');
      }
      const { entry } = call.mailbox.calendar.requireFolder(id);
      // The events are deleted while their folder still exists, each through `deleteInstance`, and
      // the folder goes last.
      for (const event of call.calendars.eventsOf(entry.owner, id)) {
        deleteInstance(call, instanceOf(event));
      }
      call.calendars.removeFolder(entry);
      return {};
    },
  ),

  CalendarFolderChangeShareTo: calendarHandler(
    {
      shareObject: z.string(),
      addresses: jsonText(z.array(z.string()).min(1)),
      isClear: flag,
      isShare: flag,
      perm: z.enum(['', '0', '1', '2']),
    },
    ({ shareObject, addresses, isClear, isShare, perm }, call) => {
      // A grant needs a permission and a withdrawal must have none. Sharing with '' and
      // withdrawing with '1' are both refused.
      if (isShare === (perm === '')) {
        throw new ServiceRefusal('calendar.invalidShare', 'Only a grant has a permission.');
      }
      const folder = requireOwnFolder(call, shareObject);
      // The grants are copied, so the stored folder stays as it was until the save. With `isClear`
      // the list starts empty and ends up holding only what this request grants.
      const grants = isClear ? {} : { ...folder.grants };
      const failList: { email: string }[] = [];
      for (const address of addresses) {
        const email = address.toLowerCase();
        // Withdrawing from an address without a grant changes nothing and is not reported as a
        // failure.
        if (perm === '') delete grants[email];
        else if (email === folder.owner || !hasCalendar(call, email))
          failList.push({ email: address });
        else {
          // The mail goes out only for an address not yet in `grants`. Raising a colleague from
          // '0' to '1' or naming one twice in a request sends no further mail.
          if (!(email in grants)) sendShareMail(call, email, folder);
          grants[email] = perm;
        }
      }
      call.calendars.saveFolder({ ...folder, grants });
      pushAccessChange(call, folder);
      return { failList };
    },
  ),
};
