import { type EitherResult, ok } from 'corvane-err-utils';
import {
  isDownloadAttachmentSchemeUri,
  mailAttachmentDownloadProtocol,
  parseDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import { isSignedAttachmentUri } from '../attachment/attachmentSignature.ts';
import { rewriteImageSources } from '../mailConversion/index.ts';
import {
  type EmbeddedReference,
  type EmbeddedResourceFetcher,
  getResourceKey,
} from './embeddedAttachmentFetcher.ts';

/** The record in `mailJsonData`, as far as the main process reads it. */
export interface OutgoingMail {
  mailId?: string;
  html?: boolean;
  body?: string;
  resourceList?: { contentId?: string }[];
  [field: string]: unknown;
}

/** Replaces the desktop's own image URIs, which no recipient could load, by inline resources. */
export function createMailSendSaveTransform(
  accountId: string,
  fetchResources: EmbeddedResourceFetcher,
) {
  /** Undefined also for a URI that this client didn't make: it could name a picture of any mail. */
  function readReference(src: string): EmbeddedReference | undefined {
    const parsed = parseDownloadAttachmentSchemeUri(src);
    if (parsed.isErr()) return undefined;
    const reference = { ...parsed.value, accountId: parsed.value.accountId ?? accountId };
    return isSignedAttachmentUri(src, reference) ? reference : undefined;
  }

  return async (mail: OutgoingMail): Promise<EitherResult<OutgoingMail>> => {
    const { html, body = '', resourceList: existingResources = [] } = mail;
    const hasResources = existingResources.length > 0;
    if (!html) return ok(hasResources ? { ...mail, resourceList: [] } : mail);
    if (!hasResources && !body.includes(mailAttachmentDownloadProtocol)) return ok(mail);

    const references: EmbeddedReference[] = [];
    rewriteImageSources(body, (src) => {
      const reference = isDownloadAttachmentSchemeUri(src) ? readReference(src) : undefined;
      if (reference) references.push(reference);
      return undefined;
    });
    const fetched = await fetchResources(references);
    return fetched.applyOnOk((resourceMap) => ({
      ...mail,
      body: rewriteImageSources(body, (src) => {
        if (!isDownloadAttachmentSchemeUri(src)) return undefined;
        const reference = readReference(src);
        return (reference && resourceMap.get(getResourceKey(reference))?.src) ?? '';
      }),
      resourceList: [
        // An image that the user deleted must not travel along unseen.
        ...existingResources.filter(
          ({ contentId }) => !contentId || body.includes(`cid:${contentId}`),
        ),
        ...resourceMap.values().flatMap(({ resource }) => (resource ? [resource] : [])),
      ],
    }));
  };
}
