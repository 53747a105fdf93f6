/*
 * Serves a tree of shared folders and the contacts filed in them, reading both from fixed arrays.
 * A request that names a folder or contact goes through requireEntry, which finds the entry or
 * refuses the request; toFolder or select then shapes the answer. Lists are cut to a page, but
 * their total counts the whole list, so that a client can tell how much is left.
 */
import type { SharedContact } from 'corvane-request-routes';
import { z } from 'zod';
import { type Handlers, handler, number } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { sharedContacts, sharedFolders } from '../sample/sharedContacts.ts';
import { chainOf } from './Directory.ts';
import { matching } from './lists.ts';

const id = z.string();
const $select = z.string().default('');
/**
 * These fields are spread into the list requests. A client may leave out the offset but has to
 * send a limit, as that has no default.
 */
const page = {
  offset: number.int().min(0).default(0),
  limit: number.int().min(1).max(100),
  $select,
};

function requireEntry<Entry extends { id: string }>(entries: readonly Entry[], id: string): Entry {
  const entry = entries.find((each) => each.id === id);
  if (entry) return entry;
  throw new ServiceRefusal('sharedContact.notFound', 'This entry no longer exists.');
}

const contactsIn = (id: string) => sharedContacts.filter(({ folderId }) => folderId === id);
const foldersIn = (id: string) => sharedFolders.filter(({ parentId }) => parentId === id);

function toFolder(folder: (typeof sharedFolders)[number]) {
  // Both counts cover direct children; what lies in deeper folders is not added up.
  const childFolderCount = foldersIn(folder.id).length;
  return { ...folder, childFolderCount, contactCount: contactsIn(folder.id).length };
}

function select({ id, name, email, folderId, ...details }: SharedContact, fields: string) {
  // Field names have to match exactly between the commas. For a contact with both fields,
  // "phone,title" adds the two, but "phone, title" adds just phone, because the space stays part
  // of the second name.
  const selected = Object.entries(details).filter(([field]) => fields.split(',').includes(field));
  return { id, name, email, folderId, ...Object.fromEntries(selected) };
}

function toPage(all: SharedContact[], wanted: { offset: number; limit: number; $select: string }) {
  // An offset of 40 with a limit of 20 gives the entries at positions 40 to 59. An offset past the
  // end gives an empty page with the same total.
  const contacts = all.slice(wanted.offset, wanted.offset + wanted.limit);
  return { contacts: contacts.map((each) => select(each, wanted.$select)), total: all.length };
}

/** The contacts that the organisation keeps for all its users. */
export const sharedContactHandlers: Handlers = {
  DirectoryGetRootSharedFolder: handler({}, () => toFolder(requireEntry(sharedFolders, '0'))),

  DirectoryGetSubSharedFoldersList: handler({ id, ...page }, ({ id, offset, limit }) => {
    // The folder is looked up first so that an unknown id is refused instead of being answered
    // with an empty list.
    const folders = foldersIn(requireEntry(sharedFolders, id).id);
    return { folders: folders.slice(offset, offset + limit).map(toFolder), total: folders.length };
  }),

  DirectoryGetSharedFoldersChain: handler({ id }, ({ id }) => ({
    folders: chainOf(sharedFolders, requireEntry(sharedFolders, id).id).map(toFolder),
  })),

  DirectoryGetSharedContact: handler({ id, $select }, ({ id, $select }) =>
    select(requireEntry(sharedContacts, id), $select),
  ),

  DirectoryGetSharedContactsList: handler({ id, ...page }, ({ id, ...wanted }) =>
    toPage(contactsIn(requireEntry(sharedFolders, id).id), wanted),
  ),

  DirectorySearchSharedContactsList: handler(
    { keyword: z.string().min(1), ...page },
    ({ keyword, ...wanted }) => toPage(matching(sharedContacts, keyword), wanted),
  ),
};
