import type { Readable } from 'node:stream';
import { type EitherResult, ok } from 'corvane-err-utils';
import { decryptedMailFileId } from '#common/customProtocol/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import type {
  AttachmentHandler,
  AttachmentSource,
  GetMailAttachmentContentStream,
} from '../attachment/index.ts';
import { attachmentCryptoKeyHeader, type CoreApiMailClient } from '../mailCache/index.ts';
import type { AttachmentMetadata, OfflineCacheRuntime } from '../offlineCache/index.ts';

const logger = getLogger('main.service.attachment');

/** Reads an account's attachments from its offline cache, and otherwise from the service. */
export function createAccountAttachmentHandler({
  findMailWithAttachment,
  getStream,
  getAttachmentCache,
  openDecryptedMail,
}: {
  findMailWithAttachment: CoreApiMailClient['findMailWithAttachment'];
  getStream: GetMailAttachmentContentStream;
  getAttachmentCache: OfflineCacheRuntime['getAttachmentCache'];
  /** Opens a whole encrypted mail as a file. */
  openDecryptedMail(mailId: string): Promise<EitherResult<Readable>>;
}): AttachmentHandler {
  return async (reference) => {
    if (reference.attachmentId === decryptedMailFileId) {
      const file = await openDecryptedMail(reference.mailId);
      return file.applyOnOk((stream) => ({ stream, name: reference.name, isDecrypted: true }));
    }
    const found = await findMailWithAttachment(reference);
    if (found.isErr()) return found;
    const { mail, attachment } = found.value;
    const { name } = attachment;
    const resourceKind = mail.resourceList?.includes(attachment) ? 'inline-resource' : 'attachment';
    const metadata: AttachmentMetadata = { mail, attachment, resourceKind };

    const cache = await getAttachmentCache();
    const cached = await cache?.open(metadata);
    if (cached?.isErr()) logger.warn(`reading a cached attachment failed: ${cached.value.code}`);
    if (cached?.isOk() && cached.value.status === 'ready') {
      return ok({ stream: cached.value.stream, name });
    }

    const stream = await getStream(mail, attachment);
    if (stream.isErr()) return stream;
    const isDecrypted = attachment.extHeaders?.[attachmentCryptoKeyHeader] !== undefined;
    const source: AttachmentSource = { stream: stream.value, name, isDecrypted };
    if (cache?.canCache(metadata)) {
      source.cacheFile = async (file) => {
        const stored = await cache.cacheFile({ ...file, metadata });
        if (stored.isErr()) logger.warn(`caching an attachment failed: ${stored.value.code}`);
      };
    }
    return ok(source);
  };
}
