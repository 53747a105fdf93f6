/*
 * Composes a reply from the kind of answer wanted and the first request found in the mail. That
 * request is turned round into the replier's view and set into a fixed sentence; without a
 * request, most replies name the subject instead. The body is written in lower case at its start,
 * then capitalised and put under a greeting.
 */
import type { WritingFunction } from 'corvane-interface';
import { capitalise, findRequests, firstNameOf, type Request } from './readMail.ts';

interface RepliedMail {
  subject: string;
  message: readonly string[];
  senderName: string;
}

/** "Send Mei your comment" becomes "send you my comment". */
function fromOwnView({ task, dueDate }: Request, senderName: string): string {
  const sender = firstNameOf(senderName);
  // The order of the replacements matters. “your” goes first, or the “your” made from the sender's
  // possessive would turn into “our”; the possessive goes before the bare name, or “Mei’s” would
  // become “you’s”. With Mei as sender, “Send Mei’s report to your team” becomes “send your report
  // to our team”.
  const promise = (task.charAt(0).toLowerCase() + task.slice(1))
    .replace(/\byour\b/g, 'our')
    .replaceAll(`${sender}’s`, 'your')
    .replaceAll(sender, 'you');
  return dueDate ? `${promise} by ${dueDate}` : promise;
}

/** Writes a reply that takes up what the mail requests. The client adds the signature. */
export function writeReply(
  fn: WritingFunction,
  { subject, message, senderName }: RepliedMail,
  prompt: string,
  variant: number,
): string {
  // One prefix is removed, so “Re: Fwd: Berth plan” leaves “Fwd: Berth plan”. An empty rest
  // becomes “this”, which still reads well in the sentences below.
  const topic = subject.replace(/^(?:re|fwd?): /i, '') || 'this';
  // Further requests in the mail are ignored. If there is none, `promise` is undefined too and
  // selects the wording without a promise.
  const task = findRequests(message, senderName)[0];
  const promise = task && fromOwnView(task, senderName);
  // Wraps round, so a growing `variant` cycles through the texts.
  const pick = (...texts: string[]) => texts[variant % texts.length] ?? '';

  function writeBody(): string {
    switch (fn) {
      case 'replyAgree':
        return promise
          ? pick(
              `thank you for your message. Yes, we will ${promise}.\n\nI will let you know as soon as it is done.`,
              `that works for us: we will ${promise}.`,
            )
          : pick(
              `thank you for your message about “${topic}”. That is fine with us, so please go ahead.`,
              `agreed. Please go ahead as you describe, and tell me if you need anything from our side.`,
            );
      case 'replyDecline':
        return promise
          ? `thank you for your message. I am afraid that we cannot ${promise} this time.\n\nWould the week after next be an alternative?`
          : `thank you for your message about “${topic}”. I am afraid that this does not fit our plans at the moment. I will come back to you when that changes.`;
      case 'replyThank':
        return pick(
          `thank you for letting me know about “${topic}”. That helps us a lot.`,
          `many thanks, that is just what I needed.`,
        );
      case 'replyAskForDetails':
        return `thank you for your message about “${topic}”. Before I can decide, could you tell me:\n\n- Who else is involved on your side?\n- What is the latest date for an answer?\n- Are there any costs that are not mentioned yet?`;
      default: {
        // Drops the instruction and keeps its content: “Say that we will come.” gives “we will
        // come”, and the template adds its own full stop. An empty wish makes the whole body
        // empty.
        const wish = prompt.trim().replace(/^(?:say|write|tell (?:him|her|them)) (?:that )?/i, '');
        const sentence = wish.charAt(0).toLowerCase() + wish.slice(1).replace(/[.!]$/, '');
        return (
          wish &&
          `thank you for your message. ${pick('In short:', 'About your question:')} ${sentence}.\n\nPlease let me know if that works for you.`
        );
      }
    }
  }

  const body = writeBody();
  const name = firstNameOf(senderName);
  // An empty body is returned as it is, so that no greeting stands alone.
  return body && `${name ? `Dear ${name}` : 'Hello'},\n\n${capitalise(body)}`;
}
