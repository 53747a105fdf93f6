import { RecipientTypeConst } from 'corvane-interface';
import { z } from 'zod';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Person } from '../mailbox/Mail.ts';
import { toUserProfile } from '../wire/webMailRecords.ts';
import { type Call, type Handlers, handler, jsonText } from './Handler.ts';

const recipients = z.array(z.object({ email: z.string(), name: z.string().default('') }));
const mostSuggestions = 20;

/** Who is behind an address, and whom a user may mean while typing. */
export const peopleHandlers: Handlers = {
  BatchGetEmailInfo: handler(
    { emails: z.array(z.string()).max(20) },
    ({ emails }, { accounts }) => ({
      infos: emails.map((email) => {
        const account = accounts.find(email);
        return account
          ? { email, name: account.displayName, type: 'USER' }
          : { email, type: 'NOT_FOUND' };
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

  RecipientSearchRecipients: handler({ keyword: z.string() }, ({ keyword }, call) => ({
    dataList: searchPeople(keyword, call).map((person) => toRecipient(person, call)),
    hasMore: false,
  })),

  NavigateSearchSuggestion: handler({ keyword: z.string() }, ({ keyword }, call) => ({
    dataList: searchPeople(keyword, call).map((person) => ({
      rcpList: [toRecipient(person, call)],
      multiple: false,
    })),
  })),

  ContactsGetRecentRecipientList: handler({}, (_, call) => {
    const sent = { folderId: SystemFolder.Sent };
    const mails = call.mailbox.mails.list(sent, { offset: 0, length: 100 });
    const people = distinct(mails.flatMap(({ to, cc }) => [...to, ...cc]));
    return { dataList: people.map((person) => toRecipient(person, call)) };
  }),
};

function toRecipient({ email, name }: Person, { accounts }: Call) {
  const account = accounts.find(email);
  const type = account ? RecipientTypeConst.Account : RecipientTypeConst.Other;
  return { ...toUserProfile({ email, name: account?.displayName ?? name }), type };
}

/** Colleagues first, then those with whom the account has exchanged mail. */
function searchPeople(keyword: string, { accounts, mailbox }: Call): Person[] {
  const colleagues = accounts.list().map(({ email, displayName: name }) => ({ email, name }));
  const mails = mailbox.mails.list({ with: [keyword] }, { offset: 0, length: 200 });
  const correspondents = mails.flatMap(({ from, to, cc }) => [from, ...to, ...cc]);
  const wanted = keyword.toLowerCase();
  return distinct([...colleagues, ...correspondents])
    .filter(({ email, name }) => `${name} ${email}`.toLowerCase().includes(wanted))
    .slice(0, mostSuggestions);
}

function distinct(people: Person[]): Person[] {
  const byEmail = new Map<string, Person>();
  for (const person of people) {
    const email = person.email.toLowerCase();
    if (!byEmail.has(email)) byEmail.set(email, person);
  }
  return [...byEmail.values()];
}
