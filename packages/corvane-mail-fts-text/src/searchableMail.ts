/*
 * Turns a mail into the segmented fields of a full-text table. The body is converted first, as its
 * HTML may fail to convert; the other fields are built in the callback that receives the body's
 * text. One segmenting function serves all the text fields, and a caller can pass another, such as
 * `segmentForIndex`.
 */
import type { EitherResult } from 'corvane-err-utils';
import { processMailBody } from './bodyProcessor.ts';
import {
  extractAttachmentsToString,
  extractRecipientsToString,
  type SearchableRecipient,
} from './dataExtractor.ts';
import { segmentText } from './segmenter.ts';

export interface SearchableMailInput<Id> {
  id: Id;
  subject?: string;
  fromName?: string;
  fromEmail?: string;
  toRecipients?: SearchableRecipient[];
  ccRecipients?: SearchableRecipient[];
  bccRecipients?: SearchableRecipient[];
  attachments?: { fileName?: string }[];
  bodyHtml?: string;
  bodyPlain?: string;
}

export type SearchableField = 'subject' | 'from' | 'to' | 'cc' | 'bcc' | 'body' | 'attachmentNames';

/** A mail's segmented text, ready for a full-text table. */
export type SearchableMail<Id> = { id: Id } & Partial<Record<SearchableField, string>>;

export function transformToSearchableMail<Id>(
  mail: SearchableMailInput<Id>,
  segmentWords = segmentText,
): EitherResult<SearchableMail<Id>> {
  // Empty or missing text gives undefined, not an empty string, so a mail without cc recipients
  // gets no cc text.
  const segment = (text = '') => (text ? segmentWords(text) : undefined);
  const people = (list: SearchableRecipient[] = []) => segment(extractRecipientsToString(list));
  return processMailBody(mail.bodyHtml, mail.bodyPlain).applyOnOk((body) => ({
    id: mail.id,
    subject: segment(mail.subject),
    from: people([{ name: mail.fromName, email: mail.fromEmail }]),
    to: people(mail.toRecipients),
    cc: people(mail.ccRecipients),
    bcc: people(mail.bccRecipients),
    body: segment(body),
    attachmentNames: segment(extractAttachmentsToString(mail.attachments ?? [])),
  }));
}
