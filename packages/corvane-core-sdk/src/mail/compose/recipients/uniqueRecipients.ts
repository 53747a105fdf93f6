/** Email addresses compare without regard to letter case. */
export function addressKey({ email }: { email: string }): string {
  return email.trim().toLowerCase();
}

/** Keeps the first entry of each email address. */
export function uniqueRecipients<User extends { email: string }>(users: readonly User[]): User[] {
  const seen = new Set<string>();
  return users.filter((user) => !seen.has(addressKey(user)) && seen.add(addressKey(user)));
}
