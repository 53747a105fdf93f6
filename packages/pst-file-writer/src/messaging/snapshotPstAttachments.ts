/*
 * Validates the attachments of a mail in order and returns copies of them, or the first error
 * found. Content ids are collected along the way, so that each inline image is compared with those
 * before it. Copies are made only after the whole list has passed. No content is read here: sizes
 * come from the byte length that each source declares.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { validatePstUnicodeStringEncoding } from '../ltp/pstString.ts';
import type { PstAttachment, PstInlineImage } from './pstMessage.ts';
import { pstAttachmentObjectSize } from './unicodeAttachment.ts';

const MAXIMUM_OBJECT_SIZE = 0x7fffffff;
const MEDIA_TYPE_NAME_PATTERN = '[A-Za-z0-9][A-Za-z0-9!#$&^_.+-]{0,126}';
/**
 * Anchored at both ends, so "text/plain; charset=utf-8" fails while "text/plain" passes. Each half
 * has at most 127 characters.
 */
const BARE_MEDIA_TYPE = new RegExp(`^${MEDIA_TYPE_NAME_PATTERN}/${MEDIA_TYPE_NAME_PATTERN}$`);
/**
 * Blanks and angle brackets are refused, so an id must come as "a@b", not as "<a@b>".
 */
const NOT_IN_CONTENT_ID = /[\s<>]/;

/** Checks a mail's attachments and copies them, so that later changes do not reach the file. */
export function snapshotPstAttachments({
  attachments,
  htmlBody,
}: {
  attachments: readonly PstAttachment[];
  htmlBody?: string | undefined;
}): EitherResult<PstAttachment[]> {
  const contentIds = new Set<string>();
  for (const attachment of attachments) {
    const checked = checkAttachment(attachment, { htmlBody, contentIds });
    if (checked.isErr()) return checked;
    // Added after the check, or an image would clash with its own id. Ordinary attachments have
    // none and take no part.
    if (attachment.kind === 'inline-image') contentIds.add(attachment.contentId);
  }
  return ok(
    attachments.map((attachment) => {
      const { source } = attachment;
      // The spread copies only the top level, so the source gets an object of its own. Its length
      // is fixed now, while open still calls the original source, as a method of it.
      return {
        ...attachment,
        source: { byteLength: source.byteLength, open: () => source.open() },
      };
    }),
  );
}

function checkAttachment(
  attachment: PstAttachment,
  message: { htmlBody: string | undefined; contentIds: ReadonlySet<string> },
): EitherResult<unknown> {
  const { filename, mimeType, source } = attachment;
  const contentId = attachment.kind === 'inline-image' ? attachment.contentId : undefined;
  for (const text of [filename, mimeType, contentId]) {
    const checked = validatePstUnicodeStringEncoding(text ?? '');
    if (checked.isErr()) return invalid('Attachment metadata cannot be encoded', checked.value);
  }
  if (mimeType !== undefined && !BARE_MEDIA_TYPE.test(mimeType)) {
    return invalid('Attachment MIME type must be a media type without parameters');
  }
  // Comes before the size computation below, which adds this length to others and needs a real
  // whole number.
  if (!Number.isSafeInteger(source.byteLength) || source.byteLength < 0) {
    return invalid('Attachment decoded byte length must be a non-negative safe integer');
  }
  if (attachment.kind === 'inline-image') {
    const checked = checkInlineImage(attachment, message);
    if (checked.isErr()) return checked;
  }
  // The limit covers the metadata too, so content just under 2,147,483,647 bytes can still be
  // refused because of its file name.
  return pstAttachmentObjectSize(attachment) > MAXIMUM_OBJECT_SIZE
    ? invalid('Attachment object size exceeds signed 32-bit range')
    : ok();
}

function checkInlineImage(
  { contentId, mimeType }: PstInlineImage,
  { htmlBody, contentIds }: { htmlBody: string | undefined; contentIds: ReadonlySet<string> },
): EitherResult<unknown> {
  // An empty HTML body counts as none, since nothing could then refer to the image.
  if (!htmlBody || !/^image\//i.test(mimeType)) {
    return invalid('Inline image requires HTML and an image MIME type');
  }
  if (contentId === '' || NOT_IN_CONTENT_ID.test(contentId) || contentIds.has(contentId)) {
    return invalid('Inline Content-ID must be nonempty, bare and unique within the message');
  }
  return ok();
}

function invalid(reason: string, cause?: unknown) {
  return pstWriterError('PST_WRITER_INVALID_MESSAGE', reason, cause);
}
