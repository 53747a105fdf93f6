import { decode } from 'html-entities';
import type { NewMail } from '../mailbox/Mail.ts';

const sentences = new Intl.Segmenter(undefined, { granularity: 'sentence' });

export const splitSentences = (text: string): string[] =>
  Array.from(sentences.segment(text), ({ segment }) => segment.trim()).filter(Boolean);

export const capitalise = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

export const firstNameOf = (name: string): string => name.split(' ')[0] || name;

type Written = Pick<NewMail, 'body' | 'from' | 'isHtml'>;

/** The paragraphs that the sender wrote, without what they quote. */
function readParagraphs({ body, isHtml }: Written): string[] {
  const text = isHtml
    ? decode(
        body
          .replace(
            /<!--[\s\S]*?-->|<(style|script|title|blockquote|table)\b[\s\S]*?<\/\1\s*>/gi,
            '',
          )
          .replace(/\s+/g, ' ')
          .replace(/<br\b[^>]*>|<\/(?:p|div|li|h\d|tr)>/gi, '\n\n')
          .replace(/<[^>]*>/g, ''),
      )
    : body.replace(/^>.*$/gm, '');
  return text
    .split(/\n\s*\n/)
    .map((paragraph) => paragraph.replace(/\s+/g, ' ').trim())
    .filter(Boolean);
}

const greeting =
  /^(?:(?:dear|hi|hello|good morning)\b[^.!?]{0,40}|[^\s,]{1,20}(?: [^\s,]{1,20})?[,，:：])$/i;
const closing =
  /^(?:kind regards|best regards|best|regards|many thanks|thanks|cheers|mit freundlichen)\b/i;

/** The sentences that carry the message: no greeting, no signature. */
export function readMessage(mail: Written): string[] {
  const paragraphs = readParagraphs(mail).filter((line) => !greeting.test(line));
  const end = paragraphs.findIndex((line) => closing.test(line) || line === mail.from.name);
  const written = end < 0 ? paragraphs : paragraphs.slice(0, end);
  return written
    .filter((line) => line !== firstNameOf(mail.from.name))
    .flatMap((line) => splitSentences(line.replace(/^(?:dear|hi|hello) [^,]{1,30}, ?/i, '')));
}

export interface Request {
  /** As an instruction: "Send Mei your comment by Thursday noon". */
  task: string;
  dueDate?: string;
}

const asked = /\b(?:could|can|would|will) you (?:please |kindly )?([^?]+)\?/i;
const told = /\bplease (?!find\b|note\b|let\b)([^.!?]+)[.!]?$/i;
const due =
  /\b(?:by|before|until|on) ((?:(?:next|this) )?(?:monday|tuesday|wednesday|thursday|friday|tomorrow|tonight|the end of (?:the )?(?:month|week)|\d{1,2}:\d{2})(?: (?:noon|morning|evening|at \d{1,2}(?::\d{2})?))?)/i;

/** What the sentences request of their reader. */
export function findRequests(message: readonly string[], senderName: string): Request[] {
  const sender = firstNameOf(senderName);
  return message.flatMap((sentence) => {
    const found = asked.exec(sentence)?.[1] ?? told.exec(sentence)?.[1];
    if (!found || found.length < 6) return [];
    const dueDate = due.exec(found)?.[1];
    const task = (dueDate ? found.replace(due, '') : found)
      .trim()
      .replace(/\b(?:me|us)\b/, sender)
      .replace(/\bmy\b/g, `${sender}’s`);
    return [{ task: capitalise(task), ...(dueDate && { dueDate }) }];
  });
}

/** The first sentences, without requests if there is anything else to tell. */
export function outline(message: readonly string[], senderName: string, maxLength: number): string {
  const statements = message.filter(
    (sentence) => findRequests([sentence], senderName).length === 0,
  );
  const text = (statements.length > 0 ? statements : message).reduce((soFar, next) =>
    soFar.length + next.length < maxLength ? `${soFar} ${next}` : soFar,
  );
  return capitalise(text);
}

/** Says more than the first words of a mail. */
const worthwhileLength = 250;

/** Adds what the assistant notes about a mail as it arrives, for the list of mails. */
export function withSummary<Arriving extends Written & Pick<NewMail, 'headers'>>(
  mail: Arriving,
): Arriving {
  const message = readMessage(mail);
  if (message.join(' ').length <= worthwhileLength) return mail;
  const aiSummary = outline(message, mail.from.name, 200);
  return { ...mail, headers: { ...mail.headers, aiSummary } };
}
