import { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  AttachMethod,
  attemptRead,
  type PstMessageAttachment,
  toError,
} from 'corvane-pst-file-parser';
import { composeEml } from './composeEml.ts';

/** Opens an attachment's bytes. An attached mail comes as an .eml file. */
export function extractAttachmentContent(attachment: PstMessageAttachment): EitherResult<Readable> {
  return attemptRead(() => {
    if (attachment.method !== AttachMethod.EmbeddedMessage) {
      // An empty file is stored without any data.
      return ok(Readable.from(attachment.openContent() ?? []));
    }
    const message = attachment.openEmbeddedMessage();
    if (message) return ok(composeEml(message));
    return err({
      code: GlobalErrCode.PARSE_PST_GET_MAIL_RESOURCE_FILE_INPUT_STREAM_FAILED,
      reason: `No file input stream available for attachment, descriptorNodeId: ${attachment.nodeId}`,
    });
  });
}

export function readStreamToBuffer(stream: Readable): Promise<EitherResult<Buffer>> {
  // Events rather than iteration: a promise for every block of 8 KB slows an import down.
  return new Promise((resolve) => {
    const chunks: Buffer[] = [];
    stream.on('data', (chunk) => chunks.push(Buffer.isBuffer(chunk) ? chunk : Buffer.from(chunk)));
    stream.on('end', () => resolve(ok(Buffer.concat(chunks))));
    stream.on('error', (thrown) => {
      const cause = toError(thrown);
      const reason = `Read content stream failed: ${cause.message}`;
      resolve(err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason, cause }));
    });
  });
}
