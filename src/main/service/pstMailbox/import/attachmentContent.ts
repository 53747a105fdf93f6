/*
 * Opens an attachment as a stream, and gathers a stream into one buffer. The two work as a pair:
 * ordinary content is read only when the stream is consumed, so an error in it appears in
 * `readStreamToBuffer`, which returns it as a result.
 */
import { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  AttachMethod,
  attemptRead,
  type PstMessageAttachment,
  toError,
} from 'corvane-pst-file-parser';
import { composeEml } from './composeEml.ts';

/**
 * The body of a generator runs at the first pull, so a stream that nobody reads never loads the
 * content.
 */
function* readLazily(attachment: PstMessageAttachment): Generator<Buffer> {
  yield attachment.readContent();
}

/** Opens an attachment's bytes. An attached mail comes as an .eml file. */
export function extractAttachmentContent(attachment: PstMessageAttachment): EitherResult<Readable> {
  return attemptRead(() => {
    if (attachment.method !== AttachMethod.EmbeddedMessage) {
      return ok(Readable.from(readLazily(attachment)));
    }
    const message = attachment.openEmbeddedMessage();
    if (message) return ok(composeEml(message));
    return err({
      code: GlobalErrCode.PARSE_PST_GET_MAIL_RESOURCE_FILE_INPUT_STREAM_FAILED,
      reason: `No file input stream available for attachment, descriptorNodeId: ${attachment.nodeId}`,
    });
  });
}

export async function readStreamToBuffer(stream: Readable): Promise<EitherResult<Buffer>> {
  try {
    const chunks: (Buffer | string)[] = await stream.toArray();
    const [only] = chunks;
    // Most files come in one piece, which is not worth a copy.
    if (chunks.length === 1 && Buffer.isBuffer(only)) return ok(only);
    // Text chunks are encoded as UTF-8, and a stream without chunks gives an empty buffer.
    return ok(Buffer.concat(chunks.map((chunk) => Buffer.from(chunk))));
  } catch (thrown) {
    const cause = toError(thrown);
    const reason = `Read content stream failed: ${cause.message}`;
    return err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason, cause });
  }
}
