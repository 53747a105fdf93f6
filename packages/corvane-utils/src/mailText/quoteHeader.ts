import { convertMailboxToDisplayString, type Person } from 'corvane-spec';
import { convertPlainTextToHtml } from './convertPlainTextToHtml.ts';
import { escapeHtmlEntities } from './escapeHtmlEntities.ts';

/** What the block above a quoted mail tells of it. */
export interface QuoteHeaderInfo {
  from?: Person;
  to: readonly Person[];
  cc: readonly Person[];
  /** Already formatted for display. */
  sendTime: string;
  subject?: string;
  /** When and where the meeting of an invitation is, each with its label. */
  meeting?: readonly string[];
}

/** Translated labels, each as it stands before its value, punctuation included. */
export interface QuoteHeaderText {
  from: string;
  sendTime: string;
  to: string;
  cc: string;
  subject: string;
  /** Stands in for an empty subject. */
  noSubject: string;
}

/** The HTML block that introduces a quoted mail: sender, time, recipients and subject. */
export function getHeaderInfoString(header: QuoteHeaderInfo, text: QuoteHeaderText): string {
  return formatQuoteHeaderBlock([
    header.from && text.from + formatMailboxList([header.from]),
    text.sendTime + header.sendTime,
    header.to.length > 0 && text.to + formatMailboxList(header.to),
    header.cc.length > 0 && text.cc + formatMailboxList(header.cc),
    text.subject + (header.subject || text.noSubject),
    ...(header.meeting ?? []),
  ]);
}

/** Renders the lines of a quote header below a rule, skipping entries that are not strings. */
export function formatQuoteHeaderBlock(entries: readonly (string | false | undefined)[]): string {
  const lines = entries.filter((line) => typeof line === 'string');
  return ['-'.repeat(66), ...lines.map(escapeHtmlEntities), '<br/>']
    .map((line) => `<div style="clear: both">${line || '<br/>'}</div>`)
    .join('');
}

/**
 * A quoted mail as HTML: its header block, then its body. This client's mails use
 * `createQuotedMailContent`.
 */
export function getMailQuoteHtml(quote: {
  header: QuoteHeaderInfo;
  text: QuoteHeaderText;
  /** A `type` of "html" marks the content as HTML; with any other it is plain text. */
  body: { type: string; content: string };
}): string {
  const { type, content } = quote.body;
  return (
    getHeaderInfoString(quote.header, quote.text) +
    (type === 'html' ? content : convertPlainTextToHtml(content))
  );
}

export const formatMailboxList = (mailboxes: readonly Person[]) =>
  mailboxes
    // In an imported mail, a colleague may be known by name only.
    .map(({ name, email }) => (email ? convertMailboxToDisplayString({ addr: email, name }) : name))
    .join('; ');
