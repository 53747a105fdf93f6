import { ContactsSystemFolderIds } from 'corvane-interface';
import type { Person } from 'corvane-spec';
import type { Mailbox } from '../mailbox/openMailbox.ts';

const { UnGrouped, Friends, Colleagues, Starred, AllMailContacts } = ContactsSystemFolderIds;

export interface Contact extends Person {
  /** Unique across accounts, since a shared folder shows another account's contacts. */
  id: string;
  firstName?: string;
  middleName?: string;
  lastName?: string;
  /** Empty for an ungrouped contact. */
  folderIds: string[];
  fields: Record<string, string>;
}

export interface ContactFolder {
  id: string;
  name: string;
  system?: boolean;
  acl: (Person & { perm: string })[];
  /** Set on a folder that stands for one which another user shares. */
  source?: { owner: string; folderId: string };
}

interface State {
  folders: ContactFolder[];
  contacts: Contact[];
  vips: Person[];
  lastId: number;
  recentClearedAt: number;
}

const emptyState = (): State => ({
  folders: [
    { id: AllMailContacts, name: 'All contacts' },
    { id: UnGrouped, name: 'Ungrouped' },
    { id: Friends, name: 'Friends' },
    { id: Colleagues, name: 'Colleagues' },
    { id: Starred, name: 'Starred' },
  ].map((folder) => ({ ...folder, system: true, acl: [] })),
  contacts: [],
  vips: [],
  lastId: 0,
  recentClearedAt: 0,
});

/** One account's contacts, read whole. Changes last once `save` is called. */
export class ContactBook {
  readonly state: State;
  readonly owner: string;
  readonly #mailbox: Mailbox;

  constructor(mailbox: Mailbox) {
    this.#mailbox = mailbox;
    this.owner = mailbox.account.email;
    this.state = (mailbox.records.read('contacts') as State | undefined) ?? emptyState();
  }

  save(): void {
    this.#mailbox.records.write('contacts', this.state);
  }

  findFolder(id: string): ContactFolder | undefined {
    return this.state.folders.find((folder) => folder.id === id);
  }

  addFolder(name: string, source?: ContactFolder['source']): ContactFolder {
    const folder = { id: `${++this.state.lastId}`, name, acl: [], source };
    this.state.folders.push(folder);
    return folder;
  }

  removeFolder(id: string): void {
    this.state.folders = this.state.folders.filter((folder) => folder.id !== id);
    for (const contact of this.state.contacts) {
      contact.folderIds = contact.folderIds.filter((folderId) => folderId !== id);
    }
  }

  findContact(id: string): Contact | undefined {
    return this.state.contacts.find((contact) => contact.id === id);
  }

  findByEmail(email: string): Contact | undefined {
    const wanted = email.toLowerCase();
    return this.state.contacts.find((contact) => wanted && contact.email.toLowerCase() === wanted);
  }

  /** Adds a contact, or replaces the one with the same id. */
  put({ id, ...contact }: Omit<Contact, 'id'> & { id?: string }): Contact {
    const saved = { ...contact, id: id ?? `${this.#mailbox.account.uid}${++this.state.lastId}` };
    const index = id ? this.state.contacts.findIndex((each) => each.id === id) : -1;
    if (index < 0) this.state.contacts.push(saved);
    else this.state.contacts[index] = saved;
    return saved;
  }

  isVip(email: string): boolean {
    return this.state.vips.some((vip) => vip.email === email.toLowerCase());
  }

  /** The folders that list a contact, apart from the one that lists all. */
  folderIdsOf({ folderIds, email }: Contact): string[] {
    return [
      ...(folderIds.length > 0 ? folderIds : [UnGrouped]),
      ...(this.isVip(email) ? [Starred] : []),
    ];
  }

  contactsIn(folderId: string): Contact[] {
    return this.state.contacts.filter(
      (contact) => folderId === AllMailContacts || this.folderIdsOf(contact).includes(folderId),
    );
  }
}

/** Whether contacts are filed in the folder; the service fills the other system folders itself. */
export function isFilingFolder(folderId: string): boolean {
  return !([UnGrouped, Starred, AllMailContacts] as string[]).includes(folderId);
}
