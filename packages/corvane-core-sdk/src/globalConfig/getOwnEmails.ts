import type { UserSetting } from './records.ts';

/** The account's login address, primary address and aliases. */
export function getOwnEmails({
  loginEmail,
  email,
  aliases = [],
}: Partial<Pick<UserSetting, 'loginEmail' | 'email' | 'aliases'>>): string[] {
  return [loginEmail, email, ...aliases].flatMap((own) => own || []);
}
