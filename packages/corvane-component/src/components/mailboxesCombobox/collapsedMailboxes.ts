import type { MailBoxDisplayItem } from 'corvane-utils';

/** The mailboxes that a collapsed field shows: the first ones, then those added lately. */
export function getCollapsedVisibleMailboxes(
  mailboxes: readonly MailBoxDisplayItem[],
  retainedKeys: readonly string[],
  maxCount: number,
): readonly MailBoxDisplayItem[] {
  if (mailboxes.length <= maxCount) return mailboxes;
  const byKey = new Map(mailboxes.map((mailbox) => [mailbox.addr, mailbox]));
  const retained = retainedKeys.flatMap((key) => byKey.get(key) ?? []).slice(-maxCount);
  const shownLast = new Set(retained);
  const first = mailboxes.filter((mailbox) => !shownLast.has(mailbox));
  return [...first.slice(0, maxCount - retained.length), ...retained];
}

/** Adds new mailboxes to those that stay visible and lets go of those that are no longer there. */
export function mergeRetainedMailboxKeys(
  retainedKeys: readonly string[],
  addedKeys: readonly string[],
  mailboxes: readonly MailBoxDisplayItem[],
): readonly string[] {
  const present = new Set(mailboxes.map(({ addr }) => addr));
  return [...new Set([...retainedKeys, ...addedKeys])].filter((key) => present.has(key));
}

/** Follows a change of the list, whoever made it. */
export function followRetainedKeys(
  retainedKeys: readonly string[],
  before: readonly MailBoxDisplayItem[],
  after: readonly MailBoxDisplayItem[],
  isEdited = false,
): readonly string[] {
  // What a field is opened with was not added lately.
  if (before.length === 0 && !isEdited) return [];
  const known = new Map(before.map(({ addr }, index) => [addr, index]));
  const added = after.map(({ addr }) => addr).filter((key) => !known.has(key));
  if (before.length !== after.length) return mergeRetainedMailboxKeys(retainedKeys, added, after);
  // An entry that was corrected keeps its place.
  const successors = retainedKeys.flatMap((key) => after[known.get(key) ?? -1]?.addr ?? []);
  const corrected = successors.filter((key) => !known.has(key));
  return mergeRetainedMailboxKeys(retainedKeys, corrected, after);
}
