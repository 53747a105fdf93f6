import { z } from 'zod';
import { attachmentCryptoKeyHeader } from '../mailCache/index.ts';

export const outgoingAttachment = z.looseObject({
  /** In Base64; an attachment without it was uploaded as it is. */
  encryptKey: z.string().optional(),
  extHeaders: z.record(z.string(), z.string()).optional(),
  contentId: z.string().optional(),
  fileName: z.string().optional(),
  /** The mail that has the file, and its id there. */
  objectId: z.string().optional(),
  attachmentId: z.string().optional(),
});
export type OutgoingAttachment = z.output<typeof outgoingAttachment>;

/** Takes the keys out of the attachments, which then name them by an id. */
export function modifyAttachmentKeyInfo(attachments: readonly OutgoingAttachment[]): {
  processedAttachmentList: OutgoingAttachment[];
  keyIdToKeyMap?: Record<string, string>;
} {
  const keys: string[] = [];
  const processedAttachmentList = attachments.map((attachment) => {
    const { encryptKey, extHeaders, ...rest } = attachment;
    if (!encryptKey) return { ...attachment };
    const keyId = `${keys.push(encryptKey) - 1}`;
    return { ...rest, extHeaders: { ...extHeaders, [attachmentCryptoKeyHeader]: keyId } };
  });
  return keys.length > 0
    ? { processedAttachmentList, keyIdToKeyMap: Object.fromEntries(keys.entries()) }
    : { processedAttachmentList };
}
