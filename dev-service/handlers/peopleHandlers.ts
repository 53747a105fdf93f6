/*
 * Resolves addresses to names and kinds, and suggests people while a user types. The sources are
 * the accounts, the directory of staff, mail groups and meeting rooms, and the correspondents in
 * the user's own mail. Both suggestion handlers share `searchPeople`, which merges and filters;
 * `toCompletion` and `toRecipient` then shape the results for their respective answers. Where an
 * address is known to several sources, the order in which they are consulted decides the name.
 */
import { RecipientTypeConst } from 'corvane-interface';
import type { CompletionProfile } from 'corvane-request-routes';
import { z } from 'zod';
import { findByEmail, mailGroups, meetingRooms, staff } from '../directory/directory.ts';
import type { Person } from '../mailbox/Mail.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toUserProfile } from '../wire/webMailRecords.ts';
import { type Call, flag, type Handlers, handler, jsonText } from './Handler.ts';

const recipients = z.array(z.object({ email: z.string(), name: z.string().default('') }));
const mostSuggestions = 20;

/** Who is behind an address, and whom a user may mean while typing. */
export const peopleHandlers: Handlers = {
  BatchGetEmailInfo: handler(
    { emails: z.array(z.string()).max(20) },
    ({ emails }, { accounts }) => ({
      infos: emails.map((email) => {
        const entry =
          findByEmail(staff, email) ??
          findByEmail(mailGroups, email) ??
          findByEmail(meetingRooms, email);
        // An account's display name wins over the directory's name. An address found in neither is
        // reported as NOT_FOUND, so the answer still has one entry per requested address, in the
        // same order.
        const name = accounts.find(email)?.displayName ?? entry?.name;
        if (name === undefined) return { email, type: 'NOT_FOUND' };
        // Just the mail groups count as GROUP; a meeting room is reported as USER.
        return { email, name, type: findByEmail(mailGroups, email) ? 'GROUP' : 'USER' };
      }),
    }),
  ),

  GetDisplayInfoByEmail: handler({ otherEmail: z.string() }, ({ otherEmail }, { accounts }) => {
    const account = accounts.find(otherEmail);
    return account
      ? { type: 'USER', displayName: account.displayName, user: {} }
      : { type: 'OTHER' };
  }),

  RecipientSetRecipientName: handler({ recipients: jsonText(recipients) }, (parameters, call) => ({
    dataList: parameters.recipients.map((person) => toRecipient(person, call)),
  })),

  RecipientSearchRecipients: handler(
    { keyword: z.string(), accountOnly: flag },
    ({ keyword, accountOnly }, call) => {
      // The filter runs before the cut, so the limit and `hasMore` count entries the client may
      // see. With 25 left, 20 are returned and `hasMore` is true; with exactly 20 it is false.
      const found = searchPeople(keyword, call)
        .map(toCompletion)
        .filter(({ sourceType }) => !accountOnly || sourceType === 'USER');
      return { dataList: found.slice(0, mostSuggestions), hasMore: found.length > mostSuggestions };
    },
  ),

  DirectoryGetSuggestedMeetingRooms: handler({}, () => ({ users: [...meetingRooms] })),

  // Everybody with a mailbox here has a certificate.
  AccountGetBatchContactSMIMEPublicKeys: handler(
    { email: z.string() },
    ({ email }, { accounts }) => {
      const account = accounts.find(email);
      if (!account) throw new ServiceRefusal('smime.certNotFound', `${email} has no certificate.`);
      return { contact: { detail: { subject: account.email } } };
    },
  ),

  NavigateSearchSuggestion: handler({ keyword: z.string() }, ({ keyword }, call) => ({
    dataList: searchPeople(keyword, call)
      .slice(0, mostSuggestions)
      .map((person) => ({
        rcpList: [toRecipient(person, call)],
        multiple: false,
      })),
  })),
};

function toRecipient({ email, name }: Person, { accounts }: Call) {
  const group = findByEmail(mailGroups, email);
  const colleagueName = accounts.find(email)?.displayName ?? findByEmail(staff, email)?.name;
  const { Account, MailGroup, Other } = RecipientTypeConst;
  // A mail group wins over a colleague, and an address that is neither becomes Other.
  const type = group ? MailGroup : colleagueName ? Account : Other;
  // The name that came with the request is the last resort, so a known group or colleague appears
  // under the name held here.
  return { ...toUserProfile({ email, name: group?.name ?? colleagueName ?? name }), type };
}

function toCompletion(person: Person): CompletionProfile {
  const profile = toUserProfile(person);
  // The staff directory alone decides on USER and supplies the department, number and status.
  // Everyone else is a group or a recommended contact.
  const colleague = findByEmail(staff, person.email);
  if (!colleague) {
    return {
      ...profile,
      sourceType: findByEmail(mailGroups, person.email) ? 'GROUP' : 'RECOMMEND_CONTACT',
    };
  }
  const { name: accountName, departmentId, employeeNo, isFrozen } = colleague;
  const accountStatus = isFrozen ? 'FREEZE' : 'NORMAL';
  return { ...profile, sourceType: 'USER', accountName, departmentId, employeeNo, accountStatus };
}

/** Colleagues first, then those with whom the account has exchanged mail. */
function searchPeople(keyword: string, { accounts, mailbox }: Call): Person[] {
  const colleagues = accounts.list().map(({ email, displayName: name }) => ({ email, name }));
  // At most 200 mails that match the keyword are searched for correspondents. Such a mail also
  // brings in people who do not match themselves; the filter below drops them.
  const mails = mailbox.mails.list({ with: [keyword] }, { offset: 0, length: 200 });
  const correspondents = mails.flatMap(({ from, to, cc }) => [from, ...to, ...cc]);
  const wanted = keyword.toLowerCase();
  // Duplicates go before filtering, so each address is judged by the first name listed for it: the
  // account's, then the directory's, then the one in the mail. An employee number has to match in
  // full, while names and addresses match on any part.
  return distinct([...colleagues, ...staff, ...mailGroups, ...correspondents]).filter(
    ({ email, name }) =>
      `${name} ${email}`.toLowerCase().includes(wanted) ||
      findByEmail(staff, email)?.employeeNo === wanted,
  );
}

/**
 * Addresses are compared without regard to case. The first entry for an address is kept with its
 * own spelling, and the map preserves the order of the input.
 */
function distinct(people: Person[]): Person[] {
  const byEmail = new Map<string, Person>();
  for (const person of people) {
    const email = person.email.toLowerCase();
    if (!byEmail.has(email)) byEmail.set(email, person);
  }
  return [...byEmail.values()];
}
