import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import {
  type AttachmentUriReference,
  buildDownloadAttachmentSchemeUri,
  parseDownloadAttachmentSchemeUri,
  signatureField,
} from '#common/customProtocol/index.ts';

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

function hasSignature(query: URLSearchParams | undefined, reference: Reference): boolean {
  const given = Buffer.from(query?.get(signatureField) ?? '');
  const expected = Buffer.from(sign(reference));
  return given.length === expected.length && timingSafeEqual(given, expected);
}

/**
 * The URI of a file that a page can show. Anyone can write such a URI into a mail; only with the
 * signature is the picture shown, and sent along with a reply.
 */
export const buildSignedAttachmentUri = (reference: AttachmentUriReference): string =>
  buildDownloadAttachmentSchemeUri({ ...reference, signature: sign(reference) });

export function signAttachmentUri(uri: string): string {
  const reference = parseDownloadAttachmentSchemeUri(uri);
  return reference.isOk() ? buildSignedAttachmentUri(reference.value) : uri;
}

export const isSignedAttachmentUri = (uri: string, reference: Reference): boolean =>
  hasSignature(URL.parse(uri)?.searchParams, reference);

/** What a URL of the service names. Some servers take a name in capitals, too, or the last of several. */
export function readServiceQuery({ search, searchParams }: URL) {
  const query = [...new URLSearchParams(search.replaceAll(';', '&'))];
  const read = (isNamed: RegExp) =>
    query.flatMap(([name, value]) => (isNamed.test(name) ? value : []));
  const isOfEvent = [searchParams.getAll('t'), read(/^t$/i)].every(
    (types) => types.join() === QueryMimeItemsStorageTypes.Calendar,
  );
  return { ownerIds: read(/^c?m$/i), fileIds: read(/^f$/i), isOfEvent };
}

/** An event can have the id of a mail, but not its files. */
function toReference(accountId: string, url: URL): Reference {
  const { ownerIds, fileIds, isOfEvent } = readServiceQuery(url);
  const ownerId = ownerIds.join();
  return {
    accountId,
    mailId: isOfEvent ? `event ${ownerId}` : ownerId,
    attachmentId: fileIds.join(),
  };
}

/** The same for a URL by which the service itself finds the file. Pages write the rest in other ways. */
export const signServiceUrl = (accountId: string, src: string, url: URL): string =>
  `${src.replace(/#.*/s, '')}&${signatureField}=${sign(toReference(accountId, url))}`;

/** The URL as the service knows it; undefined if this client hasn't signed it. */
export function readSignedServiceUrl(accountId: string, src: string, url: URL): string | undefined {
  return hasSignature(url.searchParams, toReference(accountId, url))
    ? src.replace(new RegExp(`&${signatureField}=[\\w-]*`, 'g'), '')
    : undefined;
}
