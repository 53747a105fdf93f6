import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';

const recordName = 'translationFault';

/**
 * What goes wrong after half of the segments: the connection is cut, a frame is not JSON, the
 * gateway sends an error frame, the stream completes early, or nothing more comes. With
 * "forbidden" the request is rejected; with "hostileMarkup" every segment carries a script.
 */
export const translationFault = z.enum([
  'hangUp',
  'brokenFrame',
  'gatewayError',
  'incomplete',
  'stall',
  'forbidden',
  'hostileMarkup',
]);

export type TranslationFault = z.infer<typeof translationFault>;

export function setTranslationFault({ records }: Mailbox, fault: TranslationFault): void {
  records.write(recordName, fault);
}

/** A fault applies to one request. */
export function takeTranslationFault({ records }: Mailbox): TranslationFault | undefined {
  const fault = translationFault.safeParse(records.read(recordName)).data;
  if (fault) records.write(recordName, null);
  return fault;
}
