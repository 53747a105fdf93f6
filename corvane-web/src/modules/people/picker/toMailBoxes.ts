/*
 * Turns profiles and email entries into mail boxes that keep their optional id. Entries are
 * reshaped into profiles first, so one filter covers both.
 */
import type { MailBox } from 'corvane-spec';

type Profile = { id?: string; displayEmail: string; displayName?: string };

/** Leaves out contacts without an email address, which cannot be chosen. */
export function profilesToMailBoxes(profiles: readonly Profile[]): (MailBox & { id?: string })[] {
  return profiles
    .filter(({ displayEmail }) => displayEmail)
    .map(({ id, displayEmail: addr, displayName: name }) => ({ id, addr, name }));
}

/**
 * A missing name becomes an empty string here, whereas `profilesToMailBoxes` leaves it undefined.
 */
export const entriesToMailBoxes = (
  entries: readonly { id?: string; email: string; name?: string }[],
) =>
  profilesToMailBoxes(
    entries.map(({ id, email, name = '' }) => ({ id, displayEmail: email, displayName: name })),
  );
