/*
 * Finds a requested file in one of several stores and sends it with matching headers, and takes
 * uploads in. `serveFile` does the signing in and the response for both download routes, and is
 * handed the finder that understands the route's query. Both finders can end in `findAttachment`,
 * which looks through mails and then the calendar. Uploads are authorised by the account's secret
 * in the URL instead of a session. Previews and drive downloads reuse `findDownload` and
 * `fileHeaders`.
 */
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { Readable } from 'node:stream';
import { z } from 'zod';
import { findReadableItem } from '../drive/driveAccess.ts';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, type ServiceResponse, text } from '../http/ServiceResponse.ts';
import { readHeldMails } from '../mailbox/heldMails.ts';
import type { MailAttachment } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { isLocked } from '../mailbox/protectedText.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { drawAvatar } from '../sample/avatars.ts';
import { findUploadedAvatar, setAvatar } from '../settings/avatar.ts';
import { toEml } from '../wire/toEml.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * Keys are lower case with their dot, because `fileHeaders` lowers the extension before the
 * lookup: `Report.PDF` finds `.pdf`. Unlisted extensions are sent as `application/octet-stream`.
 */
const contentTypes: Record<string, string> = {
  '.csv': 'text/csv',
  '.eml': 'message/rfc822',
  '.gif': 'image/gif',
  '.jpg': 'image/jpeg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain',
};

/** Larger drive files are only ever streamed, by `driveFiles.ts`. */
const maxBufferedSize = 100 * 1024 * 1024;

/**
 * Without a `size`, `content` is the whole file.
 */
interface FoundFile {
  name: string;
  content: Buffer;
  /** A generated file repeats its content up to this size. */
  size?: number;
}

/** Attachments on their way out, and uploads on their way in. */
export const files: ServiceInterface = (context) => [
  ...['/attachment/download', '/attachment/downloadex'].map((path) => ({
    method: 'GET',
    path,
    handle: (request: ServiceRequest) => serveFile(context, request, findDownload),
  })),
  {
    method: 'GET',
    path: '/v1/attachment',
    handle: (request) => serveFile(context, request, findStream),
  },
  {
    method: 'POST',
    path: '/attachment/uploadex',
    handle: (request) => takeUpload(context, request),
  },
];

async function serveFile(
  context: ServiceContext,
  request: ServiceRequest,
  find: (mailbox: Mailbox, query: URLSearchParams) => Promise<FoundFile | undefined>,
): Promise<ServiceResponse> {
  const query = request.url.searchParams;
  const mailbox = signedInMailbox(context, request);
  if (!mailbox) return json({ message: 'Please sign in again.' }, 401);
  // For an avatar, `e` names the person pictured, who need not be the signed-in user.
  const pictured =
    query.get('et') === 'avatar' ? context.mailboxOf(query.get('e') ?? '') : undefined;
  // An uploaded avatar goes first; `findDownload` would draw one instead.
  const file: FoundFile | undefined = findUploadedAvatar(pictured) ?? (await find(mailbox, query));
  if (!file) return json({ message: 'There is no such file.' }, 404);
  const { name, content, size = content.length } = file;
  const headers = fileHeaders(name, size, query.get('o') === '1');
  // The body must be as long as the `content-length` says, so content is repeated when the stated
  // size differs from its own length.
  return {
    headers,
    body: size === content.length ? content : Readable.from(repeat(content, size)),
  };
}

/**
 * With 4 bytes of content and a size of 10 this yields 4, 4 and 2 bytes, the last slice being cut
 * to what remains. The content must not be empty, or `sent` would never advance.
 */
function* repeat(content: Buffer, size: number) {
  for (let sent = 0; sent < size; sent += content.length) yield content.subarray(0, size - sent);
}

function findAvatar(query: URLSearchParams): FoundFile | undefined {
  // A missing, zero or non-numeric `sw` means 96; others are held between 16 and 300, so 5 gives
  // 16 and 1000 gives 300.
  const size = Math.min(300, Math.max(16, Math.round(Number(query.get('sw')) || 96)));
  const content = drawAvatar(query.get('e') ?? '', size);
  return content && { name: 'avatar.png', content };
}

/**
 * The name is percent-encoded as UTF-8, so names outside ASCII survive in a header. `size` must be
 * the number of bytes really sent, which is 1 for a one-byte range.
 */
export function fileHeaders(name: string, size: number, isInline: boolean) {
  const disposition = isInline ? 'inline' : 'attachment';
  const type = contentTypes[extname(name).toLowerCase()] ?? 'application/octet-stream';
  // A browser downloads message/rfc822 even when it is inline, so a mail's source is plain text.
  const isSource = isInline && type === 'message/rfc822';
  return {
    'content-type': isSource ? 'text/plain; charset=utf-8' : type,
    'content-length': `${size}`,
    'content-disposition': `${disposition}; filename*=UTF-8''${encodeURIComponent(name)}`,
  };
}

/** The file of a download URL: an avatar, an upload, a whole mail, or an attachment. */
export async function findDownload(mailbox: Mailbox, query: URLSearchParams) {
  if (query.get('et') === 'avatar') return findAvatar(query);
  const name = query.get('n') ?? 'file';
  const place = query.get('f') ?? '';
  // Without `e` the comparison is with undefined and fails, so such a URL finds nothing beyond
  // avatars.
  const isOwner = query.get('e')?.toLowerCase() === mailbox.account.email.toLowerCase();
  if (!isOwner) return undefined;
  // `f` is tried as an upload, then as a drive item, and last as an attachment's id within the
  // mail `m`.
  const uploaded = mailbox.files.findUpload(place);
  if (uploaded !== undefined) return { name, content: mailbox.files.read(uploaded) };
  const item = findReadableItem(mailbox, place);
  // A drive file over the limit is not read into memory; the search goes on among the mails.
  if (item?.uploadId && item.size <= maxBufferedSize) {
    return { name, content: await readFile(mailbox.drive.uploads.contentPath(item.uploadId)) };
  }
  const mail = mailbox.mails.find(query.get('m') ?? '');
  if (mail && query.get('t') === 'corvane_mt_mail') {
    return { name, content: await toEml(mailbox, mail) };
  }
  return findAttachment(mailbox, query.get('m') ?? '', place);
}

/** The file that the stream server is requested, by the JSON text in `data`. */
async function findStream(mailbox: Mailbox, query: URLSearchParams) {
  // Missing `data` becomes `{}`, which lacks both ids, so this throws instead of ending as a 404.
  const requested = z
    .object({ mailId: z.string(), fileId: z.string() })
    .parse(JSON.parse(query.get('data') ?? '{}'));
  return findAttachment(mailbox, requested.mailId, requested.fileId);
}

function findAttachment(mailbox: Mailbox, mailId: string, id: string) {
  const { files, mails } = mailbox;
  const stored = mails.findLatest(mailId);
  // A locked mail hides its attachments before held mails or the calendar are tried.
  if (stored && isLocked(mailbox, stored)) return undefined;
  const mail = stored ?? readHeldMails(mailbox).find((one) => one.id === mailId);
  const attachment: MailAttachment | undefined =
    mail?.attachments?.find((file) => file.id === id) ??
    mailbox.calendar.findAttachment(mailId, id);
  if (!attachment) return undefined;
  // Only a generated file passes its `size` on, which makes `serveFile` repeat the content.
  // Spreading `false` adds nothing.
  const { name, size, fileId, isGenerated } = attachment;
  return { name, content: files.read(fileId), ...(isGenerated && { size }) };
}

/** Keeps a file until a mail takes it; the account shows its `attachToken` as `s`. */
async function takeUpload(
  context: ServiceContext,
  request: ServiceRequest,
): Promise<ServiceResponse> {
  const query = request.url.searchParams;
  const account = context.accounts.find(query.get('e') ?? '');
  if (!account || account.secret !== query.get('s')) return text('msg=token', 403);
  const mailbox = context.mailboxOf(account.email);
  // An avatar request does not use the body: `l` is handed to `setAvatar`, and no resulting `fid`
  // is reported as `notAPicture`. Replies are form-encoded text, not JSON.
  if (mailbox && query.get('et') === 'avatar') {
    const fid = setAvatar(mailbox, query.get('l') ?? '');
    return text(new URLSearchParams(fid ? { msg: 'OK', fid } : { msg: 'notAPicture' }).toString());
  }
  const location = mailbox?.files.upload(request.body) ?? '';
  return text(new URLSearchParams({ msg: 'OK', l: location }).toString());
}
