/*
 * Serves the assistant's digest of a mail and its writing help as streams. Both routes are built
 * by respond, which signs the request in, checks its parameters, has the complete text written and
 * only then streams it according to the account's answer plan. The digest comes from one mail,
 * while write picks between composing, rewriting and replying by the command's function name.
 */
import { streamPaths, type WritingCommand, writingFunctions } from 'corvane-interface';
import { z } from 'zod';
import { takeAnswerPlan } from '../assistant/nextAnswer.ts';
import { readMessage, splitSentences } from '../assistant/readMail.ts';
import { rewriteText } from '../assistant/rewriteText.ts';
import { streamAnswer } from '../assistant/streamAnswer.ts';
import { writeDigest } from '../assistant/writeDigest.ts';
import { writeMail } from '../assistant/writeMail.ts';
import { writeReply } from '../assistant/writeReply.ts';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, type ServiceResponse } from '../http/ServiceResponse.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import type { Say } from '../texts/say.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * Query parameters arrive as text, so the flag is one of two words here and is compared with
 * 'true' later.
 */
const digestRequest = z.object({
  mailId: z.string().min(1),
  includeSummary: z.enum(['true', 'false']).default('false'),
});

const writingCommand: z.ZodType<WritingCommand> = z.object({
  prompt: z.object({ type: z.literal('DEFAULT'), fn: z.enum(writingFunctions) }),
  context: z.object({
    user: z.object({ quotation: z.string(), input: z.string() }),
    mail: z
      .object({ senderName: z.string(), receiverName: z.string(), mailId: z.string().optional() })
      .optional(),
  }),
});

/** Each further answer of an account is worded differently. */
function countAnswer({ records }: Mailbox): number {
  // A missing or malformed count starts again at 0. The value before the increase is returned, so
  // the first answer gets variant 0 and the next one 1.
  const count = z.number().catch(0).parse(records.read('answerCount'));
  records.write('answerCount', count + 1);
  return count;
}

function write(mailbox: Mailbox, { prompt, context }: WritingCommand, say: Say): string {
  const { fn } = prompt;
  const { quotation, input } = context.user;
  // Counted before the kind of writing is chosen, so all functions share one sequence.
  const variant = countAnswer(mailbox);
  if (fn === 'composeMail') return writeMail(input, variant, say);
  // Functions whose names don't start with "reply" rework the quoted text; from here on only
  // replies are left.
  if (!fn.startsWith('reply')) return rewriteText(fn, quotation, variant, say);

  const mail = context.mail?.mailId ? mailbox.mails.findMoved(context.mail.mailId) : undefined;
  // Without a stored mail, the quotation stands in for it: its first line becomes the subject and
  // the rest the message. "Lunch\nAre you free?\nAt noon." gives the subject "Lunch" and the text
  // "Are you free? At noon."
  const [subject = '', ...text] = quotation.split('\n');
  const replied = mail
    ? { subject: mail.subject, message: readMessage({ ...mail, body: mailbox.mails.bodyOf(mail) }) }
    : { subject, message: splitSentences(text.join(' ')) };
  // Uses || rather than ??, so an empty sender name in the command also falls back to the mail's
  // sender.
  const senderName = context.mail?.senderName || mail?.from.name || '';
  return writeReply(fn, { ...replied, senderName }, input, variant);
}

/** Checks the token and the parameters before it opens a stream. */
function respond<Parameters>(
  schema: z.ZodType<Parameters>,
  answer: (mailbox: Mailbox, parameters: Parameters, say: Say) => string | undefined,
) {
  // Works in three steps: the schema and the answer are fixed per route, the context is added when
  // the routes are built, and the innermost function runs per request.
  return (context: ServiceContext) =>
    async (request: ServiceRequest): Promise<ServiceResponse> => {
      const mailbox = signedInMailbox(context, request);
      if (!mailbox) return json({ message: 'Please sign in again.' }, 401);
      const parsed = schema.safeParse(await request.parameters());
      if (!parsed.success) return json({ developerMessage: parsed.error.message }, 400);
      // The whole text exists before the stream opens, so a missing mail can still be answered
      // with a plain 404.
      const text = answer(mailbox, parsed.data, context.sampleLanguage.say);
      if (text === undefined) return json({ message: 'This mail no longer exists.' }, 404);
      // The plan is taken last, so a request refused above does not use it up.
      return streamAnswer(text, takeAnswerPlan(mailbox));
    };
}

const respondWithDigest = respond(digestRequest, (mailbox, { mailId, includeSummary }, say) => {
  const mail = mailbox.mails.findMoved(mailId);
  if (!mail) return undefined;
  const digest = writeDigest(mailbox, mail, includeSummary === 'true', say);
  // Models write letters beyond ASCII as escapes now and then, and fence their JSON.
  const text = JSON.stringify(digest, null, 2).replace(
    /[“”’–]/g,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
  return `\`\`\`json\n${text}\n\`\`\``;
});

/** The assistant's answers, as server-sent events. */
export const assistantStreams: ServiceInterface = (context) => [
  { method: 'GET', path: streamPaths.conversationDigest, handle: respondWithDigest(context) },
  { method: 'POST', path: streamPaths.writing, handle: respond(writingCommand, write)(context) },
];
