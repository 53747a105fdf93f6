/*
 * Filters repeated addresses out of a list, comparing them exactly, case included, and logs each
 * repeat.
 */
import type { MailBoxDisplayItem } from 'corvane-utils';

/** Keeps the first mailbox of each address. */
export function ensureUniqueEmail(
  mailboxes: readonly MailBoxDisplayItem[],
): readonly MailBoxDisplayItem[] {
  const unique = new Map<string, MailBoxDisplayItem>();
  for (const mailbox of mailboxes) {
    if (unique.has(mailbox.addr)) console.error(`Find duplicated email: [${mailbox.addr}]`);
    else unique.set(mailbox.addr, mailbox);
  }
  // Without repeats the caller gets its own array back, so a comparison by reference sees no
  // change.
  return unique.size === mailboxes.length ? mailboxes : [...unique.values()];
}
