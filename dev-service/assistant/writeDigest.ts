/*
 * Condenses one session's mails into a summary, short excerpts and to-do items by picking
 * sentences. The mails up to the given one become a single list of sender name, readable text and
 * ownership, read as oldest first, and each part of the result is drawn from that list.
 */
import type { ConversationDigest } from 'corvane-interface';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { Say } from '../texts/say.ts';
import { findRequests, firstNameOf, outline, readMessage } from './readMail.ts';

/**
 * Limits the excerpts and the mails searched for requests, but not the count in the summary: of
 * nine mails, the last six are used while the summary says 9.
 */
const maxMails = 6;

/** A real service asks a language model. This one picks sentences, so it knows every language. */
export function writeDigest(
  mailbox: Mailbox,
  mail: Mail,
  includeSummary: boolean,
  say: Say,
): ConversationDigest {
  // Mails dated after the given one stay out, so the digest of an older mail doesn't tell what
  // came later.
  const conversation = mailbox.mails
    .ofSession(mail.sessionId)
    .toReversed()
    .filter(({ date }) => date <= mail.date)
    .map((each) => ({
      name: each.from.name,
      message: readMessage({ ...each, body: mailbox.mails.bodyOf(each) }),
      isOwn: each.from.email === mailbox.account.email,
    }))
    .filter(({ message }) => message.length > 0);
  const [first] = conversation;
  const last = conversation.at(-1);
  // Without readable text there is no `summary` key, even when one was requested.
  if (!first || !last) return { conversations: [], todoItems: [] };

  const latest = outline(last.message, last.name, 240);
  const beginning = outline(first.message, first.name, 120);
  return {
    ...(includeSummary && {
      summary:
        first === last
          ? latest
          : say(
              '{0} mails. {1} began it: {2} Now {3} writes: {4}',
              ...[conversation.length, firstNameOf(first.name), beginning],
              ...[firstNameOf(last.name), latest],
            ),
    }),
    conversations:
      conversation.length > 1
        ? conversation
            .slice(-maxMails)
            .map(({ name, message }) => ({ name, content: outline(message, name, 120) }))
        : [],
    todoItems: conversation
      .slice(-maxMails)
      .filter(({ isOwn }) => !isOwn)
      .flatMap(({ message, name }) => findRequests(message, name))
      .map(({ task, dueDate }) => ({ content: task, dueDate })),
  };
}
