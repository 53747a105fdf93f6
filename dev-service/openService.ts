/*
 * Builds the stores and services over one database and returns them as the context that they
 * share. Mailboxes are opened when first asked for and then reused, and their changes are
 * announced under the account's address. The post office and the outbox receive `findRecipient`
 * instead of `mailboxOf`, so that mail to an alias arrives as well.
 */
import { randomBytes } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import { CalendarStore } from './calendar/CalendarStore.ts';
import { applySentCalendarMail } from './calendar/sentMail.ts';
import { Outbox } from './compose/Outbox.ts';
import { Switches } from './control/Switches.ts';
import { PostOffice } from './delivery/PostOffice.ts';
import { type Mailbox, openMailbox } from './mailbox/openMailbox.ts';
import { Directory } from './people/Directory.ts';
import { MailGroupStore } from './people/MailGroupStore.ts';
import { ChangeNotices } from './push/ChangeNotices.ts';
import type { ServiceContext } from './ServiceContext.ts';
import { SampleLanguage } from './sample/SampleLanguage.ts';
import { aliasesOf } from './settings/senders.ts';
import { type Account, AccountStore } from './state/AccountStore.ts';
import { TokenStore } from './state/TokenStore.ts';
import { TelemetrySink } from './telemetry/TelemetrySink.ts';
import { Releases } from './updates/Releases.ts';

/** Puts the service's parts together over its state. */
export function openService(
  database: Database,
  origins: Pick<ServiceContext, 'origin' | 'secureOrigin'>,
): ServiceContext {
  const accounts = new AccountStore(database);
  const notices = new ChangeNotices();
  // By uid, so that different spellings of an address that lead to the same account share one
  // mailbox and its change log.
  const mailboxes = new Map<number, Mailbox>();

  function mailboxOf(email: string): Mailbox | undefined {
    const account = accounts.find(email);
    if (!account) return undefined;
    // The account is looked up before this map is, so an account that is no longer found has no
    // mailbox even if one was opened earlier.
    const opened =
      mailboxes.get(account.uid) ??
      openMailbox(database, account, (change) => notices.announce(account.email, change));
    mailboxes.set(account.uid, opened);
    return opened;
  }

  function findRecipient(email: string): Mailbox | undefined {
    // Only the address asked for is put in lower case, so the aliases have to be in lower case
    // already.
    const hasAlias = (account: Account) => aliasesOf(account).includes(email.toLowerCase());
    // An account's own address goes before an alias of the same spelling. The search through the
    // aliases runs only when the first lookup finds nothing.
    return mailboxOf(email) ?? mailboxOf(accounts.list().find(hasAlias)?.email ?? '');
  }

  const sampleLanguage = new SampleLanguage(database);
  const directory = new Directory(database);
  const postOffice = new PostOffice(findRecipient, directory);
  const context: ServiceContext = {
    ...origins,
    accounts,
    notices,
    directory,
    sampleLanguage,
    mailGroups: new MailGroupStore(database),
    switches: new Switches(),
    releases: new Releases(),
    telemetrySink: new TelemetrySink(database),
    controlToken: randomBytes(32).toString('hex'),
    mailboxOf,
    tokens: new TokenStore(database),
    outbox: new Outbox(database, findRecipient, postOffice, origins.origin),
    postOffice,
    calendars: new CalendarStore(database),
  };
  // This has to follow the creation of the context, since the handler works on the whole of it.
  context.outbox.onDelivered((sender, mail) => applySentCalendarMail(context, sender, mail));
  return context;
}
