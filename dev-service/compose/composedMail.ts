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
  /** The mail or event that holds the file, and the file's id there. */
  objectId: optionalText,
  objectType: optionalText,
  attachmentId: optionalText,
  /** The client's own name for the file; the response to a save repeats it. */
  clientId: optionalText,
  contentId: optionalText,
  extHeaders: z.record(z.string(), z.string()).optional(),
});

export type ComposedAttachment = { fileName: string } & Partial<z.output<typeof attachment>>;

/** A link that is carried over from another mail, or an item of the account's drive. */
const bigAttachment = z.object({
  fileName: z.string(),
  size: z.number(),
  downloadUrl: z.url({ protocol: /^https?$/ }).optional(),
  attachmentId: z.string().optional(),
  owner: z.string().optional(),
  objectType: z.string().optional(),
});

const longestDelay = 7 * 24 * 60 * 60;

/** The record that `mailJsonData` holds when a client saves or sends a mail. */
export const composedMail = z.object({
  /** The draft that the mail continues. */
  mailId: z.string().optional(),
  /** Stays the same for all saves and the send of one compose. */
  composeKey: z.string().optional(),
  /** The user knows that another version of this mail has been sent or saved. */
  isResend: z.boolean().default(false),
  from: person,
  replyTo: z.array(person).optional(),
  to: people,
  cc: people,
  bcc: people,
  subject: z.string().default(''),
  html: z.boolean().default(true),
  body: z.string().default(''),
  attachList: z.array(attachment).default([]),
  /** Pictures that the body shows by their `contentId`. */
  resourceList: z.array(attachment).optional(),
  bigAttachList: z.array(bigAttachment).default([]),
  confidentiality: z
    .object({
      operationForbidden: z.boolean(),
      expiresInDays: z.number().positive().optional(),
      passwordProtected: z.boolean().optional(),
      password: z.string().min(1).optional(),
    })
    .optional(),
  smimeConfig: z.object({ signatureEnabled: z.boolean(), encryptEnabled: z.boolean() }).optional(),
  /** Empty in the draft of a mail merge whose sheet is not chosen yet. */
  mailMergeFileId: z.string().optional(),
  repliedMailId: z.string().optional(),
  forwardedMailId: z.string().optional(),
  requireReceipt: z.boolean().default(false),
  highPriority: z.boolean().default(false),
  separatedSend: z.boolean().default(false),
  saveToSendFolder: z.boolean().default(true),
  extendHeaders: z.record(z.string(), z.string()).default({}),
  /** How the body and the attachments are encrypted, among others. */
  extData: z.record(z.string(), z.string()).optional(),
  calendar: z
    .looseObject({ method: z.string(), event: z.record(z.string(), z.unknown()) })
    .optional(),
  /** A send that can be recalled under this name until its time. */
  delaySend: z
    .object({ uuid: z.string(), timeInSeconds: z.number().min(0).max(longestDelay) })
    .optional(),
});

export type ComposedMail = z.output<typeof composedMail>;
