/*
 * Tests a mail against a rule's expression, a two-level tree in which groups of conditions are
 * joined by AND or OR, and so are the conditions within a group. `combine` evaluates both levels,
 * and `matchesCondition` requires every criterion that a condition sets. Address criteria go
 * through `matchesPeople`, once per address field, and the time of day through `isInWindow`.
 */
import { addressFields, type RuleAddressField } from 'corvane-interface';
import type { UserMessageRule, UserMessageRuleCondition } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import { findByEmail, staff } from '../directory/directory.ts';
import type { NewMail } from '../mailbox/Mail.ts';

/** Resolves an alias to its mailbox's main address. */
type MainAddressOf = (email: string) => string;

export function matchesRule(
  { matchExpression }: UserMessageRule,
  mail: NewMail,
  mainAddressOf: MainAddressOf,
): boolean {
  const { conjunction, groups = [] } = matchExpression;
  if (conjunction === 'ALWAYS') return true;
  return combine(conjunction, groups, (group) =>
    combine(group.conjunction, group.conditions, (condition) =>
      matchesCondition(condition, mail, mainAddressOf),
    ),
  );
}

function combine<Item>(conjunction: 'AND' | 'OR', items: Item[], test: (item: Item) => boolean) {
  // With no items, AND is true and OR is false.
  return conjunction === 'AND' ? items.every(test) : items.some(test);
}

function containsAny(text: string, words: string[], isCaseSensitive = false): boolean {
  const fold = (value: string) => (isCaseSensitive ? value : value.toLowerCase());
  return words.some((word) => fold(text).includes(fold(word)));
}

function matchesCondition(
  condition: UserMessageRuleCondition,
  mail: NewMail,
  mainAddressOf: MainAddressOf,
): boolean {
  const { from, to, cc, bcc, subject, date, attachments, body } = mail;
  const people: [RuleAddressField, Person[]][] = [
    ['from', [from]],
    ['to', to],
    ['cc', cc],
    ['toOrCc', [...to, ...cc]],
    ['bcc', bcc],
  ];
  // The body's length in UTF-8 bytes is the starting value, to which the attachments' sizes are
  // added. Big attachments don't count.
  const size = attachments.reduce((sum, file) => sum + file.size, Buffer.byteLength(body));
  const department = findByEmail(staff, mainAddressOf(from.email))?.departmentId ?? '';
  // An attachment with a `contentId` doesn't count here, so a mail whose files all have one is
  // without attachments.
  const hasAttachments =
    Boolean(mail.bigAttachments?.length) || attachments.some(({ contentId }) => !contentId);
  const {
    subjectContainsWords: wanted,
    subjectNotContainsWords: unwanted,
    withinDateRange: range,
  } = condition;
  // A criterion that isn't set yields undefined and must not fail the mail, hence the comparison
  // with false. Missing bounds fall back to the mail's own value, which satisfies the comparison.
  return [
    ...people.map(([field, list]) => matchesPeople(condition, field, list, mainAddressOf)),
    condition.senderDepartmentIds?.includes(department),
    wanted && containsAny(subject, wanted, condition.isSubjectContainsWordsCaseSensitive),
    unwanted && !containsAny(subject, unwanted, condition.isSubjectNotContainsWordsCaseSensitive),
    size >= (condition.withinSizeRangeMinimum ?? 0) &&
      size <= (condition.withinSizeRangeMaximum ?? size),
    date >= (range?.start ?? date) && date <= (range?.end ?? date),
    condition.withinDailyTimeWindow && isInWindow(date, condition.withinDailyTimeWindow),
    (condition.hasAttachments ?? hasAttachments) === hasAttachments,
  ].every((outcome) => outcome !== false);
}

function matchesPeople(
  condition: UserMessageRuleCondition,
  field: RuleAddressField,
  people: Person[],
  mainAddressOf: MainAddressOf,
) {
  // Gives the names of the condition's properties for this field, so the same code serves all five
  // address fields.
  const keys = addressFields[field];
  // With the account option, both sides are reduced to main addresses, so an alias equals its
  // mailbox.
  const normalize = (email: string) =>
    (condition[keys.account] ? mainAddressOf(email) : email).toLowerCase();
  const hasAny = (emails: string[]) =>
    emails.some((email) => people.some((person) => normalize(person.email) === normalize(email)));
  const text = people.map(({ name, email }) => `${name} <${email}>`).join(', ');
  const {
    [keys.equal]: equal,
    [keys.nequal]: nequal,
    [keys.include]: include,
    [keys.exclude]: exclude,
  } = condition;
  return (
    (!equal || hasAny(equal)) &&
    (!nequal || !hasAny(nequal)) &&
    (!include || containsAny(text, include, condition[keys.includeCase])) &&
    (!exclude || !containsAny(text, exclude, condition[keys.excludeCase]))
  );
}

function isInWindow(
  date: number,
  window: NonNullable<UserMessageRuleCondition['withinDailyTimeWindow']>,
) {
  // `getTimezoneOffset` is negative east of Greenwich, hence the sign: two hours ahead of UTC
  // gives -120, which becomes 120.
  const { startTime, endTime, utcOffsetMinutes = -new Date(date).getTimezoneOffset() } = window;
  // Shifts the instant and reads it as UTC to get local `HH:MM`: 23:30 UTC with an offset of 120
  // becomes `01:30`. Such strings sort by time if the window's ends are zero-padded too.
  const time = new Date(date + utcOffsetMinutes * 60_000).toISOString().slice(11, 16);
  // A start after the end means a window across midnight. From 22:00 to 06:00, `01:30` passes
  // because it is before the end. Both ends are included.
  return startTime <= endTime
    ? time >= startTime && time <= endTime
    : time >= startTime || time <= endTime;
}
