/*
 * Fills a mailbox with numbered sample contacts through one ContactBook.
 */
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ContactBook } from './ContactBook.ts';

/** Adds a folder of numbered contacts, and returns its id. */
export function fillContacts(mailbox: Mailbox, folderName: string, count: number): string {
  const book = new ContactBook(mailbox);
  const { id } = book.addFolder(folderName);
  for (let number = 1; number <= count; number += 1) {
    const email = `contact${number}@customers.example`;
    book.put({ name: `Contact ${number}`, email, folderIds: [id], fields: {} });
  }
  // One save follows the loop, not one per contact; a count of 0 adds just the folder.
  book.save();
  return id;
}
