/*
 * Answers who is behind an address and whom a typed keyword may mean. For a known address,
 * toPeopleProfile tells accounts, mail groups and others apart. For a keyword, the find functions
 * at the end gather people from the accounts and directory, the mail groups, the caller's contacts
 * and the caller's mails; the handler then cuts the list and shapes each person for its route. The
 * handlers keep nothing between requests and read what belongs to the caller from the Call.
 */
import { RecipientTypeConst } from 'corvane-interface';
import type { CompletionProfile } from 'corvane-request-routes';
import { type Person, participantToPerson, personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { findByEmail, meetingRooms } from '../directory/directory.ts';
import { type Call, flag, type Handlers, handler, jsonText, number } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { ContactBook } from './ContactBook.ts';
import { toContactProfile } from './contactHandlers.ts';
import { distinctByEmail, matching } from './lists.ts';
import { toPeopleProfile, userIdOf } from './peopleRecords.ts';

const recipients = z.array(z.object({ email: z.string(), name: z.string().default('') }));
const mostSuggestions = 20;

/** Who is behind an address, and whom a user may mean while typing. */
export const recipientHandlers: Handlers = {
  BatchGetEmailInfo: handler({ emails: z.array(z.string()).max(20) }, ({ emails }, call) => ({
    infos: emails.map((email) => {
      // The request holds addresses without names, so the name goes in empty. If it also comes
      // back empty, the meeting rooms are tried, and after them the answer is NOT_FOUND.
      const { name, type } = toPeopleProfile({ email, name: '' }, call);
      if (type === RecipientTypeConst.MailGroup) return { email, name, type: 'GROUP' };
      const known = name || findByEmail(meetingRooms, email)?.name;
      const colleague = call.directory.find(email);
      // An address that the directory lacks, gets an undefined uid but can still be a USER if its
      // name is known.
      const uid = colleague && userIdOf(colleague, call);
      return known ? { email, uid, name: known, type: 'USER' } : { email, type: 'NOT_FOUND' };
    }),
  })),

  GetDisplayInfoByEmail: handler({ otherEmail: z.string() }, ({ otherEmail: email }, call) => {
    const { displayName, type } = toPeopleProfile({ email, name: '' }, call);
    // The caller's own name for a contact wins over the display name. An empty contact name counts
    // as none: an account then falls back to its display name, and for others the field is left
    // out.
    const contactName = new ContactBook(call.mailbox).findByEmail(email)?.name;
    return type === RecipientTypeConst.Account
      ? { type: 'USER', displayName: contactName || displayName, user: {} }
      : { type: 'OTHER', ...(contactName && { displayName: contactName }) };
  }),

  RecipientSetRecipientName: handler({ recipients: jsonText(recipients) }, (parameters, call) => ({
    dataList: parameters.recipients.map((person) => toPeopleProfile(person, call)),
  })),

  RecipientSearchRecipients: handler(
    { keyword: z.string(), accountOnly: flag },
    ({ keyword, accountOnly }, call) => {
      const found = accountOnly ? findColleagues(keyword, call) : searchPeople(keyword, call);
      // One match beyond the limit is enough for hasMore: 21 matches give 20 entries and true,
      // exactly 20 give false.
      return {
        dataList: found.slice(0, mostSuggestions).map((person) => toCompletion(person, call)),
        hasMore: found.length > mostSuggestions,
      };
    },
  ),

  RecipientSearchPeople: handler(
    {
      keyword: z.string().min(1),
      accountOnly: flag,
      needResolve: flag,
      maxCount: number.int().min(1).max(100),
    },
    ({ keyword, accountOnly, needResolve, maxCount }, call) => {
      // The limit applies to each source by itself. With a maxCount of 5, dataList can hold 15
      // entries: five colleagues, five contacts and five mail groups.
      const describe = (people: Person[]) =>
        people.slice(0, maxCount).map((person) => toPeopleProfile(person, call));
      const colleagues = describe(findColleagues(keyword, call));
      if (accountOnly) return { dataList: colleagues };
      const contacts = findContacts(keyword, call).slice(0, maxCount).map(toContactProfile);
      return {
        dataList: [...colleagues, ...contacts, ...describe(findMailGroups(keyword, call))],
        suggestions: needResolve ? describe(findCorrespondents(keyword, call)) : undefined,
      };
    },
  ),

  // Everybody with a mailbox here has a certificate.
  AccountGetBatchContactSMIMEPublicKeys: handler(
    { email: z.string() },
    ({ email }, { accounts }) => {
      const account = accounts.find(email);
      if (!account)
        throw new ServiceRefusal('smime.certNotFound', '{0} has no certificate.', email);
      return { contact: { detail: { subject: account.email } } };
    },
  ),

  NavigateSearchSuggestion: handler({ keyword: z.string() }, ({ keyword }, call) => ({
    dataList: searchPeople(keyword, call)
      .slice(0, mostSuggestions)
      .map((person) => ({ rcpList: [toPeopleProfile(person, call)], multiple: false })),
  })),
};

function toCompletion(person: Person, { directory, mailGroups }: Call): CompletionProfile {
  const profile = personToProfile(person);
  const colleague = directory.find(person.email);
  // Whoever is missing from the directory and is no mail group is offered as a recommended
  // contact, even with an account here, because the account fields below come from the directory.
  if (!colleague) {
    const isGroup = mailGroups.find(person.email);
    return { ...profile, sourceType: isGroup ? 'GROUP' : 'RECOMMEND_CONTACT' };
  }
  const { name: accountName, departmentId, employeeNo, isFrozen } = colleague;
  const accountStatus = isFrozen ? 'FREEZE' : 'NORMAL';
  return { ...profile, sourceType: 'USER', accountName, departmentId, employeeNo, accountStatus };
}

function findColleagues(keyword: string, { accounts, directory }: Call): Person[] {
  const users = accounts.list().map(participantToPerson);
  // An employee number has to be typed in full: for number 10042, this step finds nobody while the
  // keyword is 1004.
  const byNumber = directory.staff().filter(({ employeeNo }) => employeeNo === keyword);
  // The same person can be among the accounts, the staff and the number matches, so repeats are
  // removed by address.
  return distinctByEmail([...matching([...users, ...directory.staff()], keyword), ...byNumber]);
}

function findContacts(keyword: string, { mailbox }: Call) {
  return matching(new ContactBook(mailbox).state.contacts, keyword);
}

function findMailGroups(keyword: string, { mailGroups }: Call): Person[] {
  // Groups that do not share their contact are left out of this search. toPeopleProfile does not
  // look at contactShare, so their address is still recognised when it is given in full.
  return matching(mailGroups.list(), keyword).filter(({ contactShare }) => contactShare);
}

function findCorrespondents(keyword: string, { mailbox }: Call): Person[] {
  const mails = mailbox.mails.list({ with: [keyword] }, { offset: 0, length: 200 });
  const people = mails.flatMap(({ from, to, cc }) => [from, ...to, ...cc]);
  // A draft may hold a name without an address.
  const reachable = people.filter(({ email }) => email.includes('@'));
  // A mail found by the keyword also brings in its other participants, so the people themselves
  // are matched against the keyword again.
  return matching(distinctByEmail(reachable), keyword);
}

function searchPeople(keyword: string, call: Call): Person[] {
  // The order counts, since the callers keep the first twenty entries: colleagues go in ahead of
  // groups, contacts and correspondents.
  const sources = [findColleagues, findMailGroups, findContacts, findCorrespondents];
  const found = sources.flatMap((find): Person[] => find(keyword, call));
  // Entries without an address are dropped before the repeats are removed, as the address is what
  // tells people apart there.
  return distinctByEmail(found.filter(({ email }) => email));
}
