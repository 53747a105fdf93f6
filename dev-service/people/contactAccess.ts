import { ContactFolderPermission } from 'corvane-interface';
import { findByEmail } from '../directory/directory.ts';
import type { Call } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Contact, ContactBook, type ContactFolder } from './ContactBook.ts';

const { None, ReadWrite } = ContactFolderPermission;

/** Where the contacts of one of the caller's folders are kept, and what the caller may do there. */
interface FolderAccess {
  folder: ContactFolder;
  book: ContactBook;
  /** The folder's id in `book`. */
  folderId: string;
  perm: string;
}

export function permissionOf(folder: ContactFolder | undefined, email: string): string {
  return findByEmail(folder?.acl ?? [], email)?.perm ?? None;
}

/** The caller's contacts, together with the folders that others share with the caller. */
export class ContactAccess {
  readonly own: ContactBook;
  /** A share that has been withdrawn is left out. */
  readonly folders: FolderAccess[];

  constructor({ mailbox, mailboxOf }: Call) {
    this.own = new ContactBook(mailbox);
    const books = new Map<string, ContactBook>();
    this.folders = this.own.state.folders.flatMap((folder): FolderAccess | [] => {
      const { source } = folder;
      if (!source) return { folder, book: this.own, folderId: folder.id, perm: ReadWrite };
      const owner = mailboxOf(source.owner);
      if (!owner) return [];
      const book = books.get(source.owner) ?? new ContactBook(owner);
      books.set(source.owner, book);
      const perm = permissionOf(book.findFolder(source.folderId), this.own.owner);
      return perm === None ? [] : { folder, book, folderId: source.folderId, perm };
    });
  }

  requireFolder(id: string): FolderAccess {
    const access = this.folders.find(({ folder }) => folder.id === id);
    if (access) return access;
    throw new ServiceRefusal('contact.folderNotFound', 'This folder no longer exists.');
  }

  requireWritableFolder(id: string): FolderAccess {
    const access = this.requireFolder(id);
    if (access.perm === ReadWrite) return access;
    throw readOnly();
  }

  /** A contact that the caller may see, with the caller's folders that hold it. */
  findContact(
    id: string,
  ): { contact: Contact; book: ContactBook; via: FolderAccess[] } | undefined {
    for (const book of new Set(this.folders.map((access) => access.book))) {
      const contact = book.findContact(id);
      if (!contact) continue;
      const folderIds = book.folderIdsOf(contact);
      const via = this.folders.filter((it) => it.book === book && folderIds.includes(it.folderId));
      if (via.length > 0) return { contact, book, via };
    }
    return undefined;
  }

  requireWritableContact(id: string) {
    const found = this.findContact(id);
    if (!found) throw new ServiceRefusal('contact.notFound', 'This contact no longer exists.');
    if (!found.via.some(({ perm }) => perm === ReadWrite)) throw readOnly();
    return found;
  }

  save(): void {
    for (const book of new Set(this.folders.map((access) => access.book))) book.save();
  }
}

function readOnly() {
  return new ServiceRefusal('contact.readOnly', 'This folder is shared with you read-only.');
}
