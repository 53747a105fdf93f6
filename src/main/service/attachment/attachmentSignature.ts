import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import {
  type AttachmentUriReference,
  buildDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';

const parameter = 'signature';

/** One for each installation, so that URIs in stored drafts stay valid. */
let signingKey: Buffer = randomBytes(32);

export function setAttachmentSigningKey(key: Buffer): void {
  signingKey = key;
}

type Reference = Pick<AttachmentUriReference, 'accountId' | 'mailId' | 'attachmentId'>;

const sign = ({ accountId, mailId, attachmentId }: Reference) =>
  createHmac('sha256', signingKey)
    .update(JSON.stringify([accountId, mailId, attachmentId]))
    .digest('base64url');

/**
 * The URI of a picture in a body. Anyone can write such a URI into a mail; only with the signature is
 * the picture sent along with a reply.
 */
export function buildSignedAttachmentUri(reference: AttachmentUriReference): string {
  return `${buildDownloadAttachmentSchemeUri(reference)}&${parameter}=${sign(reference)}`;
}

export function isSignedAttachmentUri(uri: string, reference: Reference): boolean {
  const signature = Buffer.from(URL.parse(uri)?.searchParams.get(parameter) ?? '');
  const expected = Buffer.from(sign(reference));
  return signature.length === expected.length && timingSafeEqual(signature, expected);
}
