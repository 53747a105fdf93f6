/*
 * Takes drive files in as blocks and sends them out as streams. A block is written only after its
 * length and range agree with the upload it names; a download or a zipped folder is first resolved
 * to an item through a mailbox, then piped out without being held whole in memory. Public links
 * are the one route past sign-in: they are looked up by their key and can expire.
 */
import { createReadStream } from 'node:fs';
import { Readable } from 'node:stream';
import { findReadableItem } from '../drive/driveAccess.ts';
import { linkExpiry } from '../drive/linkExpiry.ts';
import { packageRecord, zipFolder } from '../drive/zipFolder.ts';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, type ServiceResponse } from '../http/ServiceResponse.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { envelopes } from './envelopes.ts';
import { fileHeaders } from './files.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * In bytes, 5,242,880; a block of exactly this length is still accepted.
 */
const maxBlockSize = 5 * 1024 * 1024;

/** The contents of drive files, whose requests depend on headers and carry raw bytes. */
export const driveFiles: ServiceInterface = (context) => [
  {
    method: 'POST',
    path: '/attachment/gupload',
    keys: ['AttachmentUploadChunk'],
    handle: (request) => takeBlock(context, request),
  },
  {
    method: 'GET',
    path: '/attachment/gdown',
    keys: ['GetBigAttachmentDirectDownloadUrl'],
    handle: (request) => serveItem(context, request),
  },
  { method: 'GET', path: '/attachment/gpack', handle: (request) => servePackage(context, request) },
];

/**
 * The checks run before `writeBlock`, so a refused block leaves the stored content as it was.
 */
async function takeBlock(
  context: ServiceContext,
  request: ServiceRequest,
): Promise<ServiceResponse> {
  const { notSignedIn, wrongParameters, success } = envelopes.direct;
  const uploads = signedInMailbox(context, request)?.drive.uploads;
  if (!uploads) return notSignedIn();
  const upload = uploads.find(request.url.searchParams.get('uploadid') ?? '');
  if (!upload) return wrongParameters('There is no such upload.');
  // A missing header becomes the text "undefined", which does not match. `start` and `end` are
  // then NaN, and since no length equals NaN, the block is refused below.
  const range = /^bytes=(\d+)-(\d+)$/.exec(`${request.headers.ndpartition}`);
  // The header's last byte is inclusive, so 1 is added: `bytes=0-1023` gives `start` 0 and `end`
  // 1024, and the block must hold 1024 bytes.
  const [start, end] = [Number(range?.[1]), Number(range?.[2]) + 1];
  const block = readOnlyPart(request.body);
  if (block.length !== end - start || block.length > maxBlockSize) {
    return wrongParameters('The block does not match its range.');
  }
  // `end` is exclusive here, so the last block may end exactly at `upload.size`.
  if (end > upload.size) {
    return wrongParameters('The block lies outside the file.');
  }
  await uploads.writeBlock(upload, start, block);
  return success({ fileinfo: { uploadId: upload.id } });
}

/** The content of a multipart body with one part, without copying it as `formData()` would. */
function readOnlyPart(body: Buffer): Buffer {
  // The content begins after the blank line that closes the part's headers, 4 bytes long, and ends
  // before the closing boundary. Searching for that boundary from the end keeps a line starting
  // with `--` inside the file from cutting it short. The result shares memory with `body`.
  return body.subarray(body.indexOf('\r\n\r\n') + 4, body.lastIndexOf('\r\n--'));
}

const notFound = () => json({ code: '4', msg: 'There is no such file.' }, 404);

/** A public link has only `itemid`, its key. Other URLs name an item that the user can read. */
function serveItem(context: ServiceContext, request: ServiceRequest): ServiceResponse {
  const query = request.url.searchParams;
  const id = query.get('itemid') ?? query.get('itemId') ?? '';
  // Parameter names are case-sensitive: `?itemid=k` is public, while `?itemId=k` and
  // `?itemid=k&owner=o` need a signed-in user.
  const isPublic = query.has('itemid') && !query.has('owner');
  // Every mailbox sees the items of all drives.
  const mailbox = isPublic
    ? context.mailboxOf(context.accounts.list()[0]?.email ?? '')
    : signedInMailbox(context, request);
  if (!mailbox) return envelopes.direct.notSignedIn();
  const item = isPublic ? mailbox.drive.findByLinkKey(id) : findReadableItem(mailbox, id);
  // Without an `uploadId` there is no stored content to stream.
  if (!item?.uploadId) return notFound();
  if (isPublic && linkExpiry(item).expiresInSeconds === 0) {
    return json({ code: '5', msg: 'This link has expired.' }, 410);
  }

  const path = mailbox.drive.uploads.contentPath(item.uploadId);
  const isInline = query.get('o') === '1';
  // A request for the first byte alone tells a client the full size: for 1000 bytes it gets `bytes
  // 0-0/1000` and one byte, as the stream's `end` is inclusive. Other ranges get the whole file.
  if (request.headers.range === 'bytes=0-0') {
    const headers = {
      ...fileHeaders(item.name, 1, isInline),
      'content-range': `bytes 0-0/${item.size}`,
    };
    return { status: 206, headers, body: createReadStream(path, { end: 0 }) };
  }
  return { headers: fileHeaders(item.name, item.size, isInline), body: createReadStream(path) };
}

function servePackage(context: ServiceContext, request: ServiceRequest): ServiceResponse {
  const mailbox = signedInMailbox(context, request);
  if (!mailbox) return envelopes.direct.notSignedIn();
  const folderId = mailbox.records.read(packageRecord(request.url.searchParams.get('id') ?? ''));
  // The record only supplies a folder id; the user must still be able to read that folder. A value
  // that is not a string ends as 404.
  const folder = typeof folderId === 'string' && findReadableItem(mailbox, folderId);
  if (!folder) return notFound();
  const body = Readable.from(zipFolder(mailbox.drive, folder));
  return { headers: { 'content-type': 'application/zip' }, body };
}
