import { CalendarFolderPermission } from 'corvane-interface';
import type { CalendarShareEntry } from 'corvane-request-routes';
import { emailKey, type Person } from 'corvane-spec';

const { CalendarFreeBusy, CalendarReadOnly, CalendarReadWrite, Forbidden } =
  CalendarFolderPermission;

type Entries = readonly CalendarShareEntry[];

export const emailOf = ({ rcp }: CalendarShareEntry) => rcp.displayEmail;

const byEmail = (list: Entries) => new Map(list.map((entry) => [emailKey(emailOf(entry)), entry]));

/** The service may spell the address of a member in another way than the user who has added them. */
export function compareACLChanges(oldList: Entries, newList: Entries) {
  const [before, after] = [byEmail(oldList), byEmail(newList)];
  const findIn = (list: typeof before, entry: CalendarShareEntry) =>
    list.get(emailKey(emailOf(entry)));
  const present = [...after.values()];
  return {
    added: present.filter((entry) => !findIn(before, entry)),
    modified: present.filter((entry) => (findIn(before, entry) ?? entry).perm !== entry.perm),
    removed: [...before.values()].filter((entry) => !findIn(after, entry)),
  };
}

export function categorizeACLChanges(entries: Entries) {
  const granted = (permission: CalendarFolderPermission) =>
    entries.filter(({ perm }) => perm === permission).map(emailOf);
  return {
    [CalendarFreeBusy]: granted(CalendarFreeBusy),
    [CalendarReadOnly]: granted(CalendarReadOnly),
    [CalendarReadWrite]: granted(CalendarReadWrite),
  };
}

/** Makes the changes in a list that may have changed since they were compared. */
export function applyACLChanges(
  list: Entries,
  { added, modified, removed }: ReturnType<typeof compareACLChanges>,
): Entries {
  const result = byEmail(list);
  for (const key of byEmail(removed).keys()) result.delete(key);
  const stillThere = modified.filter((entry) => result.has(emailKey(emailOf(entry))));
  for (const [key, { rcp, perm }] of byEmail([...stillThere, ...added])) {
    result.set(key, { rcp: result.get(key)?.rcp ?? rcp, perm });
  }
  return [...result.values()];
}

/** What has to be sent to turn the old members into the new ones. */
export function getPermEmailsMap(oldList: Entries, newList: Entries) {
  const { added, modified, removed } = compareACLChanges(oldList, newList);
  return { ...categorizeACLChanges([...added, ...modified]), [Forbidden]: removed.map(emailOf) };
}

/**
 * Gives people a permission. Someone who is or was a member keeps their stored name and the stored
 * spelling of their address.
 */
export function addMembers(
  { members, stored }: { members: Entries; stored: Entries },
  people: readonly Person[],
  perm: CalendarFolderPermission,
): Entries {
  const [result, before] = [byEmail(members), byEmail(stored)];
  for (const { email, name } of people) {
    const key = emailKey(email);
    const known = result.get(key) ?? before.get(key);
    result.set(key, {
      rcp: known?.rcp ?? { displayEmail: email, displayName: name || email },
      perm,
    });
  }
  return [...result.values()];
}
