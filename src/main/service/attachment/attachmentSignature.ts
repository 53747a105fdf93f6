import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import {
  type AttachmentUriReference,
  buildDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import { editorAccountField } from '#common/editorAccountField.ts';

const parameter = 'signature';

/** One for each installation, so that URIs in stored drafts stay valid. */
let signingKey: Buffer = randomBytes(32);

export function setAttachmentSigningKey(key: Buffer): void {
  signingKey = key;
}

type Reference = Pick<AttachmentUriReference, 'accountId' | 'mailId' | 'attachmentId'>;

const signText = (text: string) =>
  createHmac('sha256', signingKey).update(text).digest('base64url');
const sign = ({ accountId, mailId, attachmentId }: Reference) =>
  signText(JSON.stringify([accountId, mailId, attachmentId]));

function isSignature(signature: string | null | undefined, expected: string): boolean {
  const [given, wanted] = [Buffer.from(signature ?? ''), Buffer.from(expected)];
  return given.length === wanted.length && timingSafeEqual(given, wanted);
}

/**
 * The URI of a picture in a body. Anyone can write such a URI into a mail; only with the signature is
 * the picture sent along with a reply.
 */
export function buildSignedAttachmentUri(reference: AttachmentUriReference): string {
  return `${buildDownloadAttachmentSchemeUri(reference)}&${parameter}=${sign(reference)}`;
}

export function isSignedAttachmentUri(uri: string, reference: Reference): boolean {
  return isSignature(URL.parse(uri)?.searchParams.get(parameter), sign(reference));
}

/** Pages add the account, and write the same query in other ways. */
function signQuery(accountId: string, query: URLSearchParams): string {
  const signed = [...query].filter(([name]) => name !== parameter && name !== editorAccountField);
  return signText(JSON.stringify({ accountId, signed }));
}

/** The same for a URL by which the service itself finds the file. */
export const signServiceUrl = (accountId: string, src: string, query: URLSearchParams): string =>
  `${src.replace(/#.*/s, '')}&${parameter}=${signQuery(accountId, query)}`;

/** The URL as the service knows it; undefined if this client hasn't signed it. */
export function readSignedServiceUrl(
  accountId: string,
  src: string,
  query: URLSearchParams,
): string | undefined {
  const isSigned = isSignature(query.get(parameter), signQuery(accountId, query));
  return isSigned ? src.replace(new RegExp(`&${parameter}=[\\w-]*`, 'g'), '') : undefined;
}
