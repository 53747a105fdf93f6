/*
 * Derives the key and the fingerprint under which a file of a mail is stored. The key is a JSON
 * array that begins with the mail id, so the files of a mail share a prefix and the id can be read
 * back from a key.
 */
import { createHash } from 'node:crypto';
import type { CoreApiAttachment, CoreApiMail } from 'corvane-incremental-sync';
import { jsonParse } from 'corvane-spec';
import { attachmentCryptoKeyHeader, confidentialIdentityHeader } from '../mailCache/index.ts';
import type { ResourceVersion } from '../resourceContentStore/index.ts';

export interface AttachmentMetadata {
  mail: CoreApiMail;
  attachment: CoreApiAttachment;
  resourceKind: 'attachment' | 'inline-resource';
}

export function toResourceVersion({
  mail,
  attachment,
  resourceKind,
}: AttachmentMetadata): ResourceVersion {
  // A change to one of these values changes the fingerprint but not the referenceId.
  const source = JSON.stringify({
    attachmentName: attachment.name,
    attachmentSize: attachment.size,
    confidentialityIdentity: mail.extendHeaders?.[confidentialIdentityHeader] ?? null,
    cryptoKeyId: attachment.extHeaders?.[attachmentCryptoKeyHeader] ?? null,
  });
  // Mail 'a' gives a key starting with ["a", and the closing quote keeps it apart from mail 'ab'.
  return {
    referenceId: JSON.stringify([mail.itemId, resourceKind, attachment.id]),
    sourceFingerprint: createHash('sha256').update(source).digest('hex'),
    contentFormat: 'core-api-attachment-plaintext-v2',
  };
}

/** What all references to the files of a mail begin with. */
export const getReferenceStart = (itemId: string): string => `[${JSON.stringify(itemId)},`;

export function getMailIdOfReference(referenceId: string): string | undefined {
  const parsed = jsonParse(referenceId);
  const itemId: unknown = parsed.isOk() && Array.isArray(parsed.value) && parsed.value[0];
  return typeof itemId === 'string' ? itemId : undefined;
}
