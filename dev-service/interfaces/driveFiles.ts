import { createReadStream } from 'node:fs';
import type { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, type ServiceResponse } from '../http/ServiceResponse.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { envelopes } from './envelopes.ts';
import { fileHeaders } from './files.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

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
];

async function takeBlock(
  context: ServiceContext,
  request: ServiceRequest,
): Promise<ServiceResponse> {
  const { notSignedIn, wrongParameters, success } = envelopes.direct;
  const drive = signedInMailbox(context, request)?.drive;
  if (!drive) return notSignedIn();
  const upload = drive.findUpload(request.url.searchParams.get('uploadid') ?? '');
  if (!upload) return wrongParameters('There is no such upload.');
  const range = /^bytes=(\d+)-(\d+)$/.exec(`${request.headers.ndpartition}`);
  const [start, end] = [Number(range?.[1]), Number(range?.[2]) + 1];
  const block = readOnlyPart(request.body);
  if (block.length !== end - start || block.length > maxBlockSize) {
    return wrongParameters('The block does not match its range.');
  }
  if (end > upload.size) {
    return wrongParameters('The block lies outside the file.');
  }
  await drive.writeBlock(upload, start, block);
  return success({ fileinfo: { uploadId: upload.id } });
}

/** The content of a multipart body with one part, without copying it as `formData()` would. */
function readOnlyPart(body: Buffer): Buffer {
  return body.subarray(body.indexOf('\r\n\r\n') + 4, body.lastIndexOf('\r\n--'));
}

/** Serves a file by the key of its public link (`itemid`), or to its owner by id (`itemId`). */
function serveItem(context: ServiceContext, request: ServiceRequest): ServiceResponse {
  const query = request.url.searchParams;
  const linkKey = query.get('itemid');
  const mailboxes = linkKey
    ? context.accounts.list().map(({ email }) => context.mailboxOf(email))
    : [signedInMailbox(context, request)];
  for (const mailbox of mailboxes) {
    if (!mailbox) return envelopes.direct.notSignedIn();
    const { drive } = mailbox;
    const item = linkKey ? drive.findByLinkKey(linkKey) : drive.find(query.get('itemId') ?? '');
    if (!item?.uploadId) continue;
    const path = drive.contentPath(item.uploadId);
    const isInline = query.get('o') === '1';
    if (request.headers.range === 'bytes=0-0') {
      const headers = {
        ...fileHeaders(item.name, 1, isInline),
        'content-range': `bytes 0-0/${item.size}`,
      };
      return { status: 206, headers, body: createReadStream(path, { end: 0 }) };
    }
    return { headers: fileHeaders(item.name, item.size, isInline), body: createReadStream(path) };
  }
  return json({ code: '4', msg: 'There is no such file.' }, 404);
}
