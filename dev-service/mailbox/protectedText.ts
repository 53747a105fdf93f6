import { z } from 'zod';
import type { MailContent } from './Mail.ts';
import type { Mailbox } from './openMailbox.ts';

/** What a confidential mail keeps behind its password. */
export const protectedText = z.object({
  id: z.number(),
  password: z.string(),
  body: z.string(),
  isHtml: z.boolean(),
  /** The user has opened the mail with its password. */
  isOpened: z.boolean().default(false),
});

/** Whether the files of a mail are out of reach until its password is entered. */
export function isLocked({ records }: Mailbox, { headers = {} }: Partial<MailContent>): boolean {
  const context = headers['x-tervix-confidentiality-identity'];
  if (context === undefined) return false;
  return !protectedText.safeParse(records.read(`confidential:${context}`)).data?.isOpened;
}
