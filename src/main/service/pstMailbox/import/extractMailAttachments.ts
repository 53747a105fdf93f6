/*
 * Lists the attachments of a mail and decides for each whether it is shown inside the HTML body or
 * offered as a file. The ids that the body's images refer to are collected first, and each one is
 * used up by the first attachment that carries it. Content is not read here: binary entries get a
 * function that reads it on demand.
 */
import type { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  isErrnoException,
  type PstMessage,
  type PstMessageAttachment,
  toError,
} from 'corvane-pst-file-parser';
import { descendantsOf, getAttribute, parseHtml } from '../../mailConversion/htmlElements.ts';
import type {
  PstAttachmentType,
  StoredPstAttachment,
} from '../../storage/schema/pstMailboxSchema.ts';
import { extractAttachmentContent } from './attachmentContent.ts';
import {
  ATTACH_METHOD_WEB_REFERENCE,
  describeFile,
  UNSUPPORTED_FILE_REFERENCE_ATTACH_METHODS,
} from './attachmentKinds.ts';

/**
 * Only the binary kind has content to read. Checking `kind` first is what makes getContent
 * available to the type checker.
 */
export type ImportAttachment = StoredPstAttachment & { type: PstAttachmentType } & (
    | { kind: 'binary'; getContent(): EitherResult<Readable> }
    | { kind: 'webReference' }
  );

function findReferencedContentIds(html: string): Set<string> {
  const ids = new Set<string>();
  // Spares most of the cost for bodies without embedded images, as parsing the HTML is the
  // expensive part.
  if (!html.includes('cid:')) return ids;
  for (const element of descendantsOf(parseHtml(html))) {
    const src = element.tagName === 'img' ? getAttribute(element, 'src') : undefined;
    // An empty id would match every attachment that has none.
    if (src?.startsWith('cid:') && src !== 'cid:') ids.add(src.slice('cid:'.length));
  }
  return ids;
}

function toImportAttachment(
  attachment: PstMessageAttachment,
  position: number,
  referencedIds: Set<string>,
): ImportAttachment {
  const { fileName, mimeType } = describeFile(attachment);
  const { mimeSequence: sequence, size, contentId, pathName: url } = attachment;
  // The position serves as the id unless the file turns out to be inline. It is unique within the
  // mail, which the file's own content id need not be.
  const file = { contentId: String(position), sequence, fileName, size, mimeType };
  if (attachment.method === ATTACH_METHOD_WEB_REFERENCE) {
    return { ...file, kind: 'webReference', type: 'attachment', url };
  }
  // If the body shows cid:logo and two files carry the id "logo", delete returns true for the
  // first, which becomes inline. It returns false for the second, which is listed as an attachment
  // under its position.
  const getContent = () => extractAttachmentContent(attachment);
  // Only one file can be shown under an id. Another with the same id must stay reachable.
  return referencedIds.delete(contentId)
    ? { ...file, contentId, kind: 'binary', type: 'inline', getContent }
    : { ...file, kind: 'binary', type: 'attachment', getContent };
}

/** Lists a mail's attachments without reading their content. A damaged one fails only then. */
export function extractMailAttachments(mail: PstMessage): EitherResult<ImportAttachment[]> {
  const { attachmentCount } = mail;
  if (attachmentCount === 0) return ok([]);
  const referencedIds = findReferencedContentIds(mail.body.html);
  const attachments: ImportAttachment[] = [];
  for (let position = 0; position < attachmentCount; position++) {
    try {
      const attachment = mail.getAttachment(position);
      // Skipped positions are not reused, so with position 1 left out the remaining ids can be "0"
      // and "2".
      if (UNSUPPORTED_FILE_REFERENCE_ATTACH_METHODS.has(attachment.method)) continue;
      attachments.push(toImportAttachment(attachment, position, referencedIds));
    } catch (thrown) {
      const cause = toError(thrown);
      const failure = err({
        code: GlobalErrCode.PARSE_PST_GET_MAIL_ATTACHMENT_FAILED,
        reason: `Failed to get attachment in mail ${mail.nodeId} ${mail.subject}  ${mail.displayName} at index ${position}: ${cause.message}`,
        cause,
      });
      // A system error, such as a failing disk, says nothing about this attachment and ends the
      // whole listing. Any other error counts as damage to this one.
      if (isErrnoException(cause)) return failure;
      // The placeholder keeps the damaged attachment in the mail's list. Whoever asks for its
      // content gets the failure recorded here.
      attachments.push({
        contentId: String(position),
        sequence: position,
        fileName: 'attachment',
        size: 0,
        mimeType: '',
        kind: 'binary',
        type: 'attachment',
        getContent: () => failure,
      });
    }
  }
  return ok(attachments);
}
