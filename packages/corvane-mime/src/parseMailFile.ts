import { type EitherResult, err, ok } from 'corvane-err-utils';
import { breakLongWords, type Person, toHonestFileName, toPerson } from 'corvane-spec';
import { invisibleMarkup, markupTag } from 'corvane-utils';
import PostalMime, { type Address, type Attachment } from 'postal-mime';
import { decodeUtf7 } from './decodeUtf7.ts';
import { joinFlowedLines } from './joinFlowedLines.ts';
import { repairMail } from './repairMail.ts';

export interface ParsedAttachment {
  name: string;
  contentType: string;
  data: Uint8Array<ArrayBuffer>;
  /** Set only for a part that the HTML body refers to. */
  contentId?: string;
}

export interface ParsedMail extends Record<'to' | 'cc' | 'bcc' | 'replyTo', Person[]> {
  subject: string;
  from?: Person;
  messageId?: string;
  /** Epoch milliseconds; absent if the mail has no readable date. */
  date?: number;
  /** As received: not sanitised. */
  body: string;
  isHtml: boolean;
  attachments: ParsedAttachment[];
}

const code = 'MAIL_FILE_UNREADABLE';
const extensions = new Map([
  ['message/rfc822', 'eml'],
  ['message/delivery-status', 'txt'],
  ['text/calendar', 'ics'],
  ['text/csv', 'csv'],
  ['text/vcard', 'vcf'],
  ['text/html', 'html'],
  ['application/pdf', 'pdf'],
  ['image/jpeg', 'jpg'],
  ['image/svg+xml', 'svg'],
]);

/** Parses an .eml file (RFC 5322 with MIME). Fails for a file that has none of the usual headers. */
export async function parseMailFile(file: Uint8Array): Promise<EitherResult<ParsedMail>> {
  try {
    const { content, isMail, files, utf7Types, flowedText } = repairMail(skipBlankStart(file));
    if (!isMail) return err({ code, reason: 'The file has no mail headers' });
    const mail = await PostalMime.parse(content, { attachmentEncoding: 'arraybuffer' });
    const isHtml = mail.html !== undefined && (hasContent(mail.html) || !mail.text?.trim());
    const rawBody = (isHtml ? mail.html : mail.text) ?? '';
    const isUtf7 = utf7Types.has(isHtml ? 'text/html' : 'text/plain');
    const decoded = isUtf7 ? decodeUtf7(rawBody) : rawBody;
    const body = flowedText && !isHtml ? joinFlowedLines(decoded, flowedText) : decoded;
    const date = parseDate(mail.date ?? '');
    return ok({
      // An encoded subject can end with a null, which no reply may carry on.
      subject: breakLongWords((mail.subject ?? '').replaceAll('\0', '')),
      from: toAuthor(mail.from),
      to: toMailboxes(mail.to),
      cc: toMailboxes(mail.cc),
      bcc: toMailboxes(mail.bcc),
      replyTo: toMailboxes(mail.replyTo),
      messageId: mail.messageId,
      date: Number.isNaN(date) ? undefined : date,
      body,
      isHtml,
      attachments: mail.attachments.map((part) => toAttachment(part, files, isHtml ? body : '')),
    });
  } catch (cause) {
    return err({ code, reason: 'The file cannot be parsed as a mail', cause });
  }
}

/** A byte order mark or a blank line would otherwise hide the first header, or all of them. */
function skipBlankStart(file: Uint8Array): Uint8Array {
  const blank = new Set([0xef, 0xbb, 0xbf, 0x0d, 0x0a, 0x20, 0x09]);
  return file.subarray(
    Math.max(
      0,
      file.findIndex((byte) => !blank.has(byte)),
    ),
  );
}

/** Some programs add an HTML part that is empty. */
const hasContent = (html: string) =>
  /<(?:img|svg|video|input)\b/i.test(html) ||
  html
    .replace(invisibleMarkup, '')
    .replace(markupTag, '')
    .replace(/&nbsp;|&#160;/gi, '')
    .trim() !== '';

/** A zone may be written out. One that the standard doesn't know stands for UTC. */
function parseDate(date: string): number {
  const time = Date.parse(date);
  if (!Number.isNaN(time)) return time;
  const [start = '', offset, zone = ''] =
    /^(.*?\d:\d\d(?::\d\d)?) *(?:GMT|UTC)?(?:\+?([+-]\d{4})|((?: *[a-z]+)*))/i
      .exec(date)
      ?.slice(1) ?? [];
  if (offset) return Date.parse(`${start} ${offset}`);
  const initials = zone.replace(/ *([a-z])[a-z]*/gi, '$1').toUpperCase();
  const [abbreviation] = zone.trim().split(' ');
  const times = [initials, abbreviation, 'GMT'].map((name) => Date.parse(`${start} ${name}`));
  return times.find((candidate) => !Number.isNaN(candidate)) ?? Number.NaN;
}

/** The author may be an empty group: someone who is known by name only. */
function toAuthor(from: Address | undefined): Person | undefined {
  const [author] = toMailboxes(from && [from]);
  return author ?? (from?.name ? toPerson({ name: from.name }) : undefined);
}

function toMailboxes(addresses: readonly Address[] = []): Person[] {
  return addresses
    .flatMap((entry) => entry.group ?? [entry])
    .map(({ name, address }) => toPerson({ name, email: address }))
    .filter(({ name, email }) => name || email);
}

/** Delivery reports, invitations and some pictures come without a name, and would open in no program. */
function nameByType(mimeType: string): string {
  const [type, subtype = ''] = mimeType.toLowerCase().split('/');
  const extension =
    extensions.get(mimeType.toLowerCase()) ??
    (type === 'image' && /^[a-z]+$/.test(subtype) ? subtype : undefined) ??
    (type === 'text' ? 'txt' : undefined);
  return extension ? `attachment.${extension}` : 'attachment';
}

function toAttachment(
  part: Attachment,
  files: ReadonlyMap<string, Uint8Array<ArrayBuffer>>,
  html: string,
): ParsedAttachment {
  const { filename, mimeType, content, disposition } = part;
  const token = typeof content === 'string' ? content : new TextDecoder().decode(content);
  const contentId = part.contentId?.replace(/^<|>$/g, '');
  // Being inside multipart/related proves nothing: some programs put ordinary attachments there.
  const isShownInBody =
    contentId &&
    (mimeType.startsWith('image/') || disposition !== 'attachment') &&
    html.toLowerCase().includes(`cid:${contentId.toLowerCase()}`);
  return {
    name: toHonestFileName(filename) || nameByType(mimeType),
    contentType: mimeType,
    // The parser ends some texts with a line feed.
    data: files.get(token.trim()) ?? new Uint8Array(),
    contentId: isShownInBody ? contentId : undefined,
  };
}
