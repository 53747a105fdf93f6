/*
 * Creates the mail groups of the organisation and the contacts of up to two mailboxes. Group
 * members come from the staff directory, picked by name or department, and from the sample's
 * people. Contacts are put into a book that is changed in memory and then saved. The second book
 * must exist before the first can link to one of its folders, hence the order at the end.
 */
import {
  ContactFolderPermission,
  ContactsSystemFolderIds,
  MailGroupAuthority,
  MailGroupType,
} from 'corvane-interface';
import { type Person, toPerson } from 'corvane-spec';
import { at, staff } from '../directory/directory.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ContactBook } from '../people/ContactBook.ts';
import type { MailGroupStore } from '../people/MailGroupStore.ts';
import * as people from './people.ts';

const { clara, jonas, mei } = people;
const day = 24 * 60 * 60 * 1000;

/**
 * The result follows the directory's order, not that of the names, and a name that isn't in the
 * directory is left out silently.
 */
const named = (...names: string[]) =>
  staff.filter(({ name }) => names.includes(name)).map(toPerson);
const inDepartment = (id: string) =>
  staff.filter(({ departmentId }) => departmentId === id).map(toPerson);

export function addSampleMailGroups(groups: MailGroupStore): void {
  const { Department, ComboGroup } = MailGroupType;
  // The first member becomes the admin unless the group names its own, because the group's fields
  // are spread last.
  const add = (name: string, localPart: string, group: Partial<Parameters<typeof groups.add>[0]>) =>
    groups.add({ name, email: at(localPart), admins: group.members?.slice(0, 1), ...group });

  add('All staff', 'all', {
    type: Department,
    members: staff.map(toPerson),
    authority: MailGroupAuthority.DOMAIN,
    memberExitNeedApprove: true,
  });
  add('Operations', 'operations', { type: ComboGroup, members: inDepartment('operations') });
  add('Finance', 'finance', { type: Department, members: inDepartment('finance') });
  add('Engineering', 'engineering', { type: Department, members: inDepartment('engineering') });
  add('Quay 4 project', 'quay4', { type: ComboGroup, members: [clara, jonas, mei] });
  add('Budget round', 'budget', {
    type: ComboGroup,
    members: [mei, clara, ...named('Farah Haddad', 'Katrin Vogel', 'Rosa Delgado')],
  });
  // Shows both kinds of application: one person asked to join a day ago, and a current member
  // asked to leave three days ago.
  add('Berth planning', 'planning', {
    members: [clara, ...named('Aisha Karim', 'Ben Larsen', 'Ulla Nyberg', 'Wendy Cho')],
    newMemberNotice: true,
    memberExitNeedApprove: true,
    applications: [
      ...named('Erik Lund').map((it) => ({ ...it, isExit: false, time: Date.now() - day })),
      ...named('Ben Larsen').map((it) => ({ ...it, isExit: true, time: Date.now() - 3 * day })),
    ],
  });
  // Names two admins, which replaces the default of the first member alone. The allowed senders
  // accompany the authority chosen here.
  add('Incident response', 'incidents', {
    members: [clara, jonas, ...named('Elif Yildiz', 'Katrin Vogel', 'Bridget Quinn')],
    admins: [clara, jonas],
    approvers: named('Elif Yildiz'),
    authority: MailGroupAuthority.WIHTELIST,
    allowedSenders: [clara, jonas, people.daniel],
  });
  add('Rowing club', 'rowing', {
    members: [jonas, ...named('Oscar Lindqvist', 'Tara Singh', 'Zoe Fletcher')],
  });
}

export function addSampleContacts(first: Mailbox, colleague: Mailbox | undefined): void {
  const { Friends, Colleagues } = ContactsSystemFolderIds;
  const book = new ContactBook(first);
  const carriers = book.addFolder('Carriers');
  const contractors = book.addFolder('Contractors');
  // Changes the folder in place, so it takes the save further down to keep the permission.
  contractors.acl.push({ ...jonas, perm: ContactFolderPermission.Read });

  // An undefined folder leaves a contact outside of any folder. The last row has an empty email
  // address and is reachable by phone only.
  const rows: [Person, folderId: string | undefined, company?: string, title?: string][] = [
    [people.greta, contractors.id, 'Halvorsen Cranes', 'Service Director'],
    [people.lukas, contractors.id, 'Brandt Tiefbau', 'Site Manager'],
    [people.anneke, contractors.id, 'Delta Surveyors', 'Marine Surveyor'],
    [people.omar, carriers.id, 'Portline', 'Port Captain'],
    [people.liWei, carriers.id, 'Haiyun Logistics', 'Route Manager'],
    [people.haruka, carriers.id, 'Minato Kaiun', 'Agency Manager'],
    [people.tomasz, carriers.id, 'Baltic Rail', 'Dispatcher'],
    [people.priya, Colleagues, 'Northmere Group', 'Group Counsel'],
    [{ name: 'Isla Whitfield', email: 'isla@whitfield.example' }, Friends],
    [people.fiona, undefined, 'MacLeod Insurance', 'Broker'],
    [{ name: 'Harbour Taxis', email: '' }, undefined],
  ];
  for (const [index, [person, folderId, companyName, title]] of rows.entries()) {
    // The index gives each contact a number of its own with three final digits, from 610 for the
    // first row to 610 + 10 * 13 = 740 for the last. Company and title are added only if both are
    // present.
    addContact(book, person, folderId, {
      mobilePhone: `+44 7700 900${610 + index * 13}`,
      ...(companyName && title && { companyName, title }),
    });
  }
  book.state.vips.push(people.greta, mei);
  book.save();

  // The first book is already saved here, so a missing colleague costs nothing but the shared
  // folder.
  if (!colleague) return;
  const other = new ContactBook(colleague);
  const hauliers = other.addFolder('Hauliers');
  hauliers.acl.push({ ...clara, perm: ContactFolderPermission.Read });
  addContact(
    other,
    { name: 'Pieter Claes', email: 'p.claes@claes-transport.example' },
    hauliers.id,
  );
  addContact(other, { name: 'Moira Kerr', email: 'moira@kerr-haulage.example' }, hauliers.id);
  other.save();
  // Adds no copies of the contacts: the folder refers to the colleague's by owner and id. It comes
  // after the last save of the first book and needs another one.
  book.addFolder(`Hauliers (${colleague.account.displayName})`, {
    owner: other.owner,
    folderId: hauliers.id,
  });
  book.save();
}

/**
 * The first word of the name becomes the first name and the remaining words the last name, which
 * is empty for a single word. Saving is left to the caller.
 */
function addContact(book: ContactBook, person: Person, folderId?: string, fields = {}): void {
  const [firstName, ...rest] = person.name.split(' ');
  const folderIds = folderId ? [folderId] : [];
  book.put({ ...person, firstName, lastName: rest.join(' '), folderIds, fields });
}
