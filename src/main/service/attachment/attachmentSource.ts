import type { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import {
  type AttachmentUriReference,
  parseDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import type { MeasuredContent } from '../../utils/createContentMeter.ts';

export interface AttachmentSource {
  stream: Readable;
  name: string;
  /** Set if the service keeps it encrypted, so that no plain copy may stay on the disk. */
  isDecrypted?: boolean;
  /** Offers a completely saved copy to the offline cache. Never rejects. */
  cacheFile?(file: MeasuredContent & { filePath: string }): Promise<void>;
}

/** Opens the attachments of one account. */
export type AttachmentHandler = (
  reference: Omit<AttachmentUriReference, 'accountId'>,
) => Promise<EitherResult<AttachmentSource>>;

export type ResolveAttachmentStreamByUri = (uri: string) => Promise<EitherResult<AttachmentSource>>;

export function createResolveAttachmentStreamByUri({
  resolveHandler,
}: {
  resolveHandler(accountId: string): Promise<AttachmentHandler | undefined>;
}): ResolveAttachmentStreamByUri {
  return async (uri) => {
    const parsed = parseDownloadAttachmentSchemeUri(uri);
    if (parsed.isErr()) return parsed;
    const { accountId, ...reference } = parsed.value;
    if (!accountId) {
      const code = GlobalErrCode.ATTACHMENT_PROTOCOL_ACCOUNT_ID_MISSING;
      return err({ code, reason: 'accountId is required' });
    }
    const handler = await resolveHandler(accountId);
    if (handler) return handler(reference);
    const code = GlobalErrCode.ATTACHMENT_PROTOCOL_HANDLER_NOT_FOUND;
    return err({ code, reason: `no handler found for accountId: ${accountId}` });
  };
}
