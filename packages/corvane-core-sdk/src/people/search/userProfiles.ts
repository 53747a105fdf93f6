import { RecipientTypeConst } from 'corvane-interface';
import type { PeopleProfile } from 'corvane-request-routes';

const { Account, MailGroup, PersonalContact } = RecipientTypeConst;

/** Keeps the first profile of each email address. Profiles without an address are all kept. */
export function uniqueProfileByEmail<Profile extends { email?: string; displayEmail?: string }>(
  users: readonly Profile[],
): Profile[] {
  const seen = new Set<string>();
  return users.filter(({ email, displayEmail }) => {
    const addresses = [email, displayEmail].flatMap((address) => address || []);
    if (addresses.some((address) => seen.has(address))) return false;
    for (const address of addresses) seen.add(address);
    return true;
  });
}

export function sortOutUserProfiles<Profile extends { type: string }>(users: readonly Profile[]) {
  const ofType = (wanted: string) => users.filter(({ type }) => type === wanted);
  return {
    directory: ofType(Account),
    personalContact: ofType(PersonalContact),
    mailGroup: ofType(MailGroup),
  };
}

/** Whether mail can be addressed to the profile; a department or a bare name cannot be. */
export function isEffectiveContact({ type, email }: PeopleProfile): boolean {
  return Boolean(email) && type !== RecipientTypeConst.Department;
}

/** An entry says more about a recipient than a suggestion does, so it wins. */
export function uniqueSuggestion(
  suggestions: readonly PeopleProfile[],
  entries: readonly PeopleProfile[],
): PeopleProfile[] {
  return uniqueProfileByEmail([...entries, ...suggestions]);
}
