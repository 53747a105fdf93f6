import type { MailBox } from './mailBox.ts';
import { toHonestName } from './toHonestName.ts';

/** Anyone with an email address: a sender, a recipient, a colleague, a contact or a mail group. */
export interface Person {
  /** Empty when unknown. */
  name: string;
  /** Empty for someone who is only known by name. */
  email: string;
}

/** A record with a name and an email address, of which either may be missing. */
type PersonRecord = { readonly [Field in keyof Person]?: string | null };

// Only records that have to look different differ from that: those of address inputs and pickers
// (`MailBox`), the service's profiles, and the participants of events. They are converted here.

/** Keeps only the name and the email address of a record. */
export const toPerson = ({ name, email }: PersonRecord): Person => ({
  name: toHonestName(name ?? '', email ?? ''),
  email: email ?? '',
});

export const toPeople = (records: readonly PersonRecord[] | undefined): Person[] =>
  records?.map(toPerson) ?? [];

export const mailBoxToPerson = ({ addr, name }: MailBox): Person => toPerson({ name, email: addr });

export const personToMailBox = ({ name, email }: Person): Required<MailBox> => ({
  addr: email,
  name,
});

/** The name and the email address that the service wants to be shown. */
export const profileToPerson = (profile: { displayName?: string; displayEmail: string }): Person =>
  toPerson({ name: profile.displayName, email: profile.displayEmail });

/** A profile that shows someone by name, or else by the local part of the email address. */
export function personToProfile({ name, email }: Person) {
  const displayName = name || email.replace(/@[^@]*$/, '') || email;
  return { name, email, displayName, displayEmail: email };
}

export const personToParticipant = ({ name, email }: Person) => ({ email, displayName: name });

export const participantToPerson = (participant: { displayName?: string; email: string }): Person =>
  toPerson({ name: participant.displayName, email: participant.email });
