/*
 * Answers requests about single contacts, the VIP list and recent recipients. Listing, reading by
 * id, saving and removing go through ContactAccess, which finds the book that a contact lives in,
 * the caller's or another owner's. Lookups by address, VIPs and recent recipients use the caller's
 * own ContactBook alone. Single and batch saving share putContact, which leaves the call to save
 * to its handler.
 */
import { ContactExtraFieldNames, RecipientTypeConst, RemoveContactOpType } from 'corvane-interface';
import type { PeopleProfile } from 'corvane-request-routes';
import { type Person, personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { type Call, type Handlers, handler, jsonText, number } from '../handlers/Handler.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Contact, ContactBook, isFilingFolder } from './ContactBook.ts';
import { ContactAccess } from './contactAccess.ts';
import { contactHandler } from './contactFolderHandlers.ts';
import { distinctByEmail } from './lists.ts';
import { emailAddress, emailList, withoutPeople } from './mailGroupRules.ts';
import { toDirectoryUser, toMailGroupInfo, toPeopleProfile } from './peopleRecords.ts';

const contactItem = z
  .object({
    id: z.string().nullable(),
    name: z.string(),
    email: emailAddress.or(z.literal('')),
    firstName: z.string().optional(),
    middleName: z.string().optional(),
    lastName: z.string().optional(),
    tagIdList: z.array(z.string()),
    fieldList: z.array(z.object({ name: z.enum(ContactExtraFieldNames), value: z.string() })),
  })
  .refine(({ name, email }) => name.trim() || email, 'a contact needs a name or an address');

/** Replaces the whole contact. One that is filed in a shared folder belongs to its owner. */
function putContact(access: ContactAccess, item: z.output<typeof contactItem>): Contact {
  const { id, tagIdList, fieldList, ...names } = item;
  // A null id means a new contact. Any other id must belong to a contact that the caller may
  // change, or the request is refused.
  const present = id === null ? undefined : access.requireWritableContact(id);
  const folders = tagIdList.filter(isFilingFolder).map((it) => access.requireWritableFolder(it));
  // An existing contact stays in its book. A new one goes to the owner of its first folder, or to
  // the caller if it has none; a folder of yet another owner is refused next.
  const book = present?.book ?? folders[0]?.book ?? access.own;
  if (folders.some((folder) => folder.book !== book)) {
    const message = 'A contact cannot be in folders of different owners.';
    throw new ServiceRefusal('contact.mixedOwners', message);
  }
  // The owner's other folders are not the caller's to change.
  const unseen = (present?.contact.folderIds ?? []).filter(
    (folderId) => !present?.via.some((via) => via.folderId === folderId),
  );
  // If the owner files a contact in A and B but shares only A, saving it in A stores both, with B
  // kept from unseen. The caller's folder ids are turned into the owner's here.
  return book.put({
    ...names,
    id: id ?? undefined,
    folderIds: [...unseen, ...folders.map(({ folderId }) => folderId)],
    fields: Object.fromEntries(fieldList.map(({ name, value }) => [name, value])),
  });
}

function toBaseInfo(contact: Contact) {
  const { displayName, displayEmail } = personToProfile(contact);
  return { id: contact.id, displayName, displayEmail };
}

export function toContactProfile(contact: Contact): PeopleProfile {
  return { ...personToProfile(contact), id: contact.id, type: RecipientTypeConst.PersonalContact };
}

/**
 * The caller's own contact takes precedence, so its saved name is used in place of the blank one
 * that new VIP entries are stored with.
 */
function describePeople(people: readonly Person[], book: ContactBook, call: Call) {
  const dataList = people.map((person) => {
    const contact = book.findByEmail(person.email);
    return contact ? toContactProfile(contact) : toPeopleProfile(person, call);
  });
  return { dataList };
}

function changeBook({ mailbox }: Call, change: (book: ContactBook) => void) {
  const book = new ContactBook(mailbox);
  change(book);
  book.save();
  return {};
}

/**
 * Digits compare as numbers, so “Team 2” comes before “Team 10”.
 */
const byName = new Intl.Collator('en', { numeric: true }).compare;

export const contactHandlers: Handlers = {
  ContactsQueryContactList: contactHandler(
    {
      query: jsonText(z.object({ tagId: z.string() })),
      offset: number.int().min(0),
      length: number.int().min(1).max(500),
    },
    ({ query, offset, length }, access) => {
      const { book, folderId } = access.requireFolder(query.tagId);
      const all = book.contactsIn(folderId).map(toBaseInfo);
      // The whole list is sorted before the page is cut, so that pages follow on from one another.
      // With 120 contacts, offset 100 and length 50 give the last 20 and a total of 120.
      all.sort((a, b) => byName(a.displayName, b.displayName));
      const dataList = all.slice(offset, offset + length).map((baseInfo) => ({ baseInfo }));
      return { dataList, total: all.length };
    },
  ),

  ContactsGetContactDetail: contactHandler({ itemId: z.string() }, ({ itemId }, access) => {
    const found = access.findContact(itemId);
    if (!found) return {};
    const { firstName, middleName, lastName, fields } = found.contact;
    // tagIdList holds the caller's folder ids, not the owner's, which is what putContact expects
    // back.
    return {
      data: {
        baseInfo: toBaseInfo(found.contact),
        firstName,
        middleName,
        lastName,
        tagIdList: found.via.map(({ folder }) => folder.id),
        fieldList: Object.entries(fields).map(([name, value]) => ({ name, value })),
      },
    };
  }),

  ContactsGetContactInfoByEmailAddress: handler({ emailAddress }, ({ emailAddress }, call) => {
    const book = new ContactBook(call.mailbox);
    const contact = book.findByEmail(emailAddress);
    const colleague = call.directory.find(emailAddress);
    const group = call.mailGroups.find(emailAddress);
    // The first record found decides, even if its name is blank: contact, then mail group, then
    // colleague. An unknown address still gets an answer, without data from any of them.
    const name = (contact ?? group ?? colleague)?.name ?? '';
    return {
      emailAddress,
      showName: personToProfile({ name, email: emailAddress }).displayName,
      contactId: contact?.id,
      tagIdList: contact && book.folderIdsOf(contact),
      otherInfo: contact?.fields,
      accountInfo: colleague && toDirectoryUser(colleague, call),
      mailGroupInfo: group && toMailGroupInfo(group, call),
    };
  }),

  ContactsGetContactDetailByEmailV2: handler(
    { emails: z.array(z.string()) },
    ({ emails }, call) => {
      const book = new ContactBook(call.mailbox);
      // Addresses without a contact are left out, so the answer can be shorter than the request
      // and has to be matched by email, not by position.
      const contacts = emails
        .flatMap((email) => book.findByEmail(email) ?? [])
        .map(({ id, email, name, fields }) => ({ id, email, displayName: name || email, fields }));
      return { contacts };
    },
  ),

  ContactsSaveContact: contactHandler(
    { itemData: jsonText(contactItem) },
    ({ itemData }, access) => {
      const { id } = putContact(access, itemData);
      access.save();
      return { data: { id } };
    },
  ),

  ContactsBatchSaveContact: handler(
    { personalContacts: jsonText(z.array(contactItem)) },
    ({ personalContacts }, call) => {
      const access = new ContactAccess(call);
      // One access serves the whole batch, and a refused item throws before save is reached.
      for (const item of personalContacts) putContact(access, item);
      access.save();
      return {};
    },
  ),

  ContactRemoveContact: contactHandler(
    {
      opTarget: jsonText(z.object({ items: z.array(z.string()).min(1) })),
      op: z.literal(RemoveContactOpType.Remove),
    },
    ({ opTarget }, access) => {
      for (const id of opTarget.items) {
        const { state } = access.requireWritableContact(id).book;
        // The contact leaves its book altogether, not just one folder; for a shared contact that
        // is the owner's book.
        state.contacts = state.contacts.filter((contact) => contact.id !== id);
      }
      access.save();
      return {};
    },
  ),

  ContactsGetVipContactList: handler({}, (_, call) => {
    const book = new ContactBook(call.mailbox);
    return describePeople(book.state.vips, book, call);
  }),

  ContactsAddVipContact: handler({ emails: emailList }, ({ emails }, call) =>
    changeBook(call, ({ state }) => {
      const added = emails.map((email) => ({ email: email.toLowerCase(), name: '' }));
      state.vips = distinctByEmail([...state.vips, ...added]);
    }),
  ),

  ContactsRemoveVipContacts: handler({ emails: emailList }, ({ emails }, call) =>
    changeBook(call, ({ state }) => {
      state.vips = withoutPeople(state.vips, emails);
    }),
  ),

  ContactsGetRecentRecipientList: handler({}, (_, call) => {
    const book = new ContactBook(call.mailbox);
    // The list is worked out anew from at most 100 sent mails rather than stored.
    const recipients = call.mailbox.mails
      .list({ folderId: SystemFolder.Sent }, { offset: 0, length: 100 })
      .filter(({ date }) => date > book.state.recentClearedAt)
      .flatMap(({ to, cc, bcc }) => [...to, ...cc, ...bcc]);
    // Duplicates go before the cut, so they do not use up the 100 places.
    return describePeople(distinctByEmail(recipients).slice(0, 100), book, call);
  }),

  ContactsClearRecentRecipientList: handler({}, (_, call) =>
    changeBook(call, ({ state }) => {
      // Clearing stores only the time. The mails stay in Sent, and the list then skips those dated
      // up to that moment.
      state.recentClearedAt = Date.now();
    }),
  ),
};
