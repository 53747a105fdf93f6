/*
 * Gives the subject under which an event is displayed, with a prefix if the user has declined it.
 */
import type { CalendarEvent } from 'corvane-core-sdk';
import { CalendarReplyEventActionType } from 'corvane-interface';
import type { TFunction } from 'i18next';

const { Accepted, Declined, Tentative, NeedsAction } = CalendarReplyEventActionType;

export const ReplyEventSubjectPrefixI18nKey = {
  [Accepted]: 'compose.subject.prefix.accept',
  [Declined]: 'compose.subject.prefix.decline',
  [Tentative]: 'compose.subject.prefix.tentative',
  [NeedsAction]: undefined,
} as const;

export function getDisplayEventSubject(
  { subject = '', replyStatus }: Partial<Pick<CalendarEvent, 'subject' | 'replyStatus'>>,
  t: TFunction,
): string {
  const prefix = replyStatus === Declined ? t(ReplyEventSubjectPrefixI18nKey[Declined]) : '';
  // Trimming only tests for a blank subject: "  " gives the placeholder, while " Tide" keeps its
  // space. A declined event without a subject gets the prefix and the placeholder.
  return prefix + (subject.trim() ? subject : t('misctext.subject.none'));
}
