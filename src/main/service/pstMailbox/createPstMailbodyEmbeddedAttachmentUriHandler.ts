/*
 * Hands out the attachments of imported mails, read through `getMailResource`, in two forms: as
 * `data:` URIs to be put into a mail body, and as a stream for an attachment URI. For a body, the
 * references are reduced to distinct ones, read in parallel and returned as one map by resource
 * key. One failed read fails the whole set, except that a missing image becomes an empty one.
 */
import { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getLogger } from '../../monitor/logger.ts';
import type { AttachmentHandler } from '../attachment/index.ts';
import {
  type EmbeddedReference,
  type EmbeddedResource,
  type EmbeddedResourceFetcher,
  getResourceKey,
} from '../outgoingMail/index.ts';
import { parseAttachmentId } from './query/attachmentIds.ts';
import type { PstDataQueryService } from './query/pstDataQueryService.ts';

const logger = getLogger('main.service.pstMailbox');

/**
 * Only these errors are answered with `emptyImage`; others are passed on to the caller.
 */
const missingCodes: readonly string[] = [
  GlobalErrCode.ATTACHMENT_RECORD_NOT_FOUND_IN_DB,
  GlobalErrCode.ATTACHMENT_DATA_NOT_FOUND_IN_DB,
];

/** One transparent pixel. */
const emptyImage = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

type GetMailResource = PstDataQueryService['getMailResource'];

/**
 * Embeds the inline images of imported mail in an outgoing body, since the service has no copy of
 * them. Other attachments never leave this way.
 */
export function createPstEmbeddedAttachmentFetcher(
  getMailResource: GetMailResource,
): EmbeddedResourceFetcher {
  async function read({
    accountId,
    mailId,
    attachmentId: contentId,
  }: EmbeddedReference): Promise<EitherResult<EmbeddedResource>> {
    // A mailbox cannot be chosen without the account, so a single such reference fails the whole
    // fetch.
    if (!accountId) {
      const reason = 'accountId is required for PST embedded attachment';
      return err({ code: GlobalErrCode.ATTACHMENT_EMBEDDED_ACCOUNT_ID_MISSING, reason });
    }
    const resource = await getMailResource({ accountId, mailId, contentId });
    if (resource.isErr() && missingCodes.includes(resource.value.code)) {
      // The import leaves out damaged images, which must not keep a reply from being written.
      logger.warn('an image of an imported mail is left out', resource.value);
      return ok({ src: emptyImage });
    }
    return resource.applyOnOk(({ content }) => ({
      src: `data:image/png;base64,${content.toString('base64')}`,
    }));
  }

  return async (references) => {
    // References with the same key are read once: keys a, b, a lead to two reads and two entries.
    const distinct = new Map(references.map((each) => [getResourceKey(each), each]));
    const outcomes = await Promise.all(
      Array.from(distinct, async ([key, reference]) => ({ key, result: await read(reference) })),
    );
    const resources = new Map<string, EmbeddedResource>();
    for (const { key, result } of outcomes) {
      // The outcomes keep the order of the references, so of several errors the first in that
      // order is returned, after all reads have ended.
      if (result.isErr()) return result;
      resources.set(key, result.value);
    }
    return ok(resources);
  };
}

/** Serves a mailbox's attachment URIs, for showing, saving and opening. */
export function createPstAttachmentHandler(
  getMailResource: GetMailResource,
  accountId: string,
): AttachmentHandler {
  return async ({ mailId, attachmentId, name }) => {
    const found = await getMailResource({ accountId, mailId, ...parseAttachmentId(attachmentId) });
    // A Buffer given to `Readable.from` leaves as one chunk, not byte by byte.
    return found.applyOnOk(({ content }) => ({ name, stream: Readable.from(content) }));
  };
}
