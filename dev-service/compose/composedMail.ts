import { z } from 'zod';

const person = z.object({ email: z.string(), name: z.string().default('') });
const people = z.array(person).default([]);

/** Clients send what they got: an empty text says as little as nothing. */
const optionalText = z
  .string()
  .optional()
  .transform((text) => text || undefined);

/** A file of a composed mail: an upload (`tempUrl`), or a file of a mail in the mailbox. */
const attachment = z.object({
  fileName: z.string().default(''),
  tempUrl: optionalText,
  /** The mail that holds the file, and the file's id there. */
  objectId: optionalText,
  attachmentId: optionalText,
  /** The client's own name for the file; the response to a save repeats it. */
  clientId: optionalText,
  contentId: optionalText,
});

export type ComposedAttachment = z.output<typeof attachment>;

const longestDelay = 7 * 24 * 60 * 60;

/** The record that `mailJsonData` holds when a client saves or sends a mail. */
export const composedMail = z.object({
  /** The draft that the mail continues. */
  mailId: z.string().optional(),
  from: person,
  to: people,
  cc: people,
  bcc: people,
  subject: z.string().default(''),
  html: z.boolean().default(true),
  body: z.string().default(''),
  attachList: z.array(attachment).default([]),
  /** Pictures that the body shows by their `contentId`. */
  resourceList: z.array(attachment).optional(),
  repliedMailId: z.string().optional(),
  forwardedMailId: z.string().optional(),
  requireReceipt: z.boolean().default(false),
  highPriority: z.boolean().default(false),
  separatedSend: z.boolean().default(false),
  saveToSendFolder: z.boolean().default(true),
  extendHeaders: z.record(z.string(), z.string()).default({}),
  calendar: z.record(z.string(), z.unknown()).optional(),
  /** A send that can be recalled under this name until its time. */
  delaySend: z
    .object({ uuid: z.string(), timeInSeconds: z.number().min(0).max(longestDelay) })
    .optional(),
});

export type ComposedMail = z.output<typeof composedMail>;
