import type { SendMailUser } from '../sendMailData.ts';

/** Email addresses compare without regard to letter case. */
export function addressKey({ email }: { email: string }): string {
  return email.trim().toLowerCase();
}

/** Keeps the first entry of each email address. */
export function uniqueRecipients<User extends { email: string }>(users: readonly User[]): User[] {
  const seen = new Set<string>();
  return users.filter((user) => !seen.has(addressKey(user)) && seen.add(addressKey(user)));
}

/** Keeps only the email address and the name of a person. */
export function toSendMailUser({ email, name }: { email: string; name?: string }): SendMailUser {
  return { email, name: name ?? '' };
}

export function toSendMailUsers(
  people: readonly { email: string; name?: string }[] | undefined,
): SendMailUser[] {
  return people?.map(toSendMailUser) ?? [];
}
