import type { Person } from 'corvane-spec';
import { formatMailboxList, formatQuoteHeaderBlock } from 'corvane-utils';

export interface QuotedEventHeaderInfo {
  from?: Person;
  required?: readonly Person[];
  optional?: readonly Person[];
  subject?: string;
  /** Already formatted for display. */
  eventTime?: string;
  eventLocation?: string;
}

/** Translated labels. Each is written directly before its value, so it includes the colon. */
export interface QuotedEventLabels {
  from: string;
  required: string;
  optional: string;
  subject: string;
  eventTime: string;
  eventLocation: string;
  noSubject: string;
  noEventLocation: string;
}

/** The HTML block that introduces a quoted meeting invitation. */
export function getEventMailHeaderInfoString(
  header: QuotedEventHeaderInfo,
  text: QuotedEventLabels,
): string {
  const { from, required = [], optional = [], subject, eventTime, eventLocation } = header;
  return formatQuoteHeaderBlock([
    from && text.from + formatMailboxList([from]),
    required.length > 0 && text.required + formatMailboxList(required),
    optional.length > 0 && text.optional + formatMailboxList(optional),
    text.subject + (subject || text.noSubject),
    Boolean(eventTime) && text.eventTime + eventTime,
    text.eventLocation + (eventLocation || text.noEventLocation),
  ]);
}
