import type { CalendarStore } from './calendar/CalendarStore.ts';
import type { Outbox } from './compose/Outbox.ts';
import type { Switches } from './control/Switches.ts';
import type { PostOffice } from './delivery/PostOffice.ts';
import type { ServiceRequest } from './http/ServiceRequest.ts';
import type { Mailbox } from './mailbox/openMailbox.ts';
import type { Directory } from './people/Directory.ts';
import type { MailGroupStore } from './people/MailGroupStore.ts';
import type { ChangeNotices } from './push/ChangeNotices.ts';
import type { SampleLanguage } from './sample/SampleLanguage.ts';
import type { Account, AccountStore } from './state/AccountStore.ts';
import type { TokenStore } from './state/TokenStore.ts';
import type { TelemetrySink } from './telemetry/TelemetrySink.ts';
import type { Releases } from './updates/Releases.ts';

/** What the interfaces of one running service share. */
export interface ServiceContext {
  /** Where the service responds, without a slash at the end. */
  origin: string;
  /** Where it responds over TLS, as the push connection wants it. */
  secureOrigin: string;
  accounts: AccountStore;
  directory: Directory;
  mailGroups: MailGroupStore;
  calendars: CalendarStore;
  tokens: TokenStore;
  outbox: Outbox;
  postOffice: PostOffice;
  notices: ChangeNotices;
  switches: Switches;
  releases: Releases;
  telemetrySink: TelemetrySink;
  sampleLanguage: SampleLanguage;
  /** The bearer token of `/control`; only whoever started the service learns it. */
  controlToken: string;
  /** The mailbox of an email address; nothing for a stranger. */
  mailboxOf: (email: string) => Mailbox | undefined;
}

/** The account of whoever sends a request; nothing without a good token. */
export function signedInAccount(
  { tokens, accounts }: ServiceContext,
  { accessToken }: Pick<ServiceRequest, 'accessToken'>,
): Account | undefined {
  const email = accessToken && tokens.ownerOf(accessToken);
  return email ? accounts.find(email) : undefined;
}

/** The colleague who sends a request in the owner's place. */
export const delegateOf = (
  { tokens }: Pick<ServiceContext, 'tokens'>,
  { accessToken }: { accessToken?: string | undefined },
): string | undefined => (accessToken ? tokens.delegateOf(accessToken) : undefined);

/** The mailbox of whoever sends a request; nothing without a good token. */
export function signedInMailbox(
  { tokens, mailboxOf }: ServiceContext,
  { accessToken }: Pick<ServiceRequest, 'accessToken'>,
): Mailbox | undefined {
  const email = accessToken && tokens.ownerOf(accessToken);
  return email ? mailboxOf(email) : undefined;
}
