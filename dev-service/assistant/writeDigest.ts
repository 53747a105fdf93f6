import type { ConversationDigest } from 'corvane-interface';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { findRequests, firstNameOf, outline, readMessage } from './readMail.ts';

const maxMails = 6;

/** A real service asks a language model. This one picks sentences, so it knows every language. */
export function writeDigest(
  mailbox: Mailbox,
  mail: Mail,
  includeSummary: boolean,
): ConversationDigest {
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
  if (!first || !last) return { conversations: [], todoItems: [] };

  const latest = outline(last.message, last.name, 240);
  const beginning = `${firstNameOf(first.name)} began it: ${outline(first.message, first.name, 120)}`;
  return {
    ...(includeSummary && {
      summary:
        first === last
          ? latest
          : `${conversation.length} mails. ${beginning} Now ${firstNameOf(last.name)} writes: ${latest}`,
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
