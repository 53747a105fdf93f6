import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { mailWriteOperationTimeout, uploadFileTimeout } from '../timeouts.ts';
import type { RouteFamily } from './RouteFamily.ts';

const { REQUEST_NETWORK_UNKNOWN_ERROR } = GlobalErrCode;

/** Uploads to the service's disk store, and from there to the net drive. */
export const createUploadRoutes: RouteFamily = ({ callApiHost, apiOrigin }) => ({
  AttachmentCreateFile: ({ size }) =>
    callApiHost('AttachmentCreateFile', {
      query: { mt: 1, size },
      failure: {
        code: REQUEST_NETWORK_UNKNOWN_ERROR,
        reason: 'attachment create file network error',
      },
    }),

  async AttachmentUploadChunk({ uploadId, filename, data, partition }) {
    const { body, headers } = encodeBlockForm(
      filename,
      data instanceof Blob ? await data.bytes() : data,
    );
    const response = await callApiHost('AttachmentUploadChunk', {
      query: { uploadid: uploadId },
      headers: {
        ...headers,
        NDPartition: `bytes=${partition.start}-${partition.end - 1}`,
      },
      body,
      timeout: uploadFileTimeout,
      failure: {
        code: REQUEST_NETWORK_UNKNOWN_ERROR,
        reason: 'attachment upload chunk network error',
      },
    });
    return response.applyOnOk(({ fileinfo, code }) => ({ fileInfo: fileinfo, code }));
  },

  async AttachmentSaveToNetDrive(parameters) {
    const response = await callApiHost('AttachmentSaveToNetDrive', {
      // The host takes requests of its own pages only.
      headers: { referer: apiOrigin },
      body: new URLSearchParams(parameters),
      timeout: mailWriteOperationTimeout,
      failure: {
        code: GlobalErrCode.ATTACHMENT_SAVE_TO_NETDRIVE_RPC_FAILED,
        reason: 'attachment save to netdrive request failed',
      },
    });
    if (response.isErr()) return response;
    const { fileId, code = '' } = response.value;
    if (fileId && (code === '00' || code === '0')) return ok({ fileId });
    return err({
      code: GlobalErrCode.ATTACHMENT_SAVE_TO_NETDRIVE_RPC_CODE_INVALID,
      reason: `code: ${code}`,
    });
  },
});

/** A multipart form with one file. As a stream it is sent without the copies that `fetch` makes. */
function encodeBlockForm(filename: string, data: Uint8Array) {
  const boundary = `----corvane-${crypto.randomUUID()}`;
  const name = filename.replace(/["\r\n]/g, encodeURIComponent);
  const head = [
    `--${boundary}`,
    `Content-Disposition: form-data; name="${name}"; filename="${name}"`,
    'Content-Type: application/octet-stream',
  ];
  const parts = [
    Buffer.from(`${head.join('\r\n')}\r\n\r\n`),
    data,
    Buffer.from(`\r\n--${boundary}--\r\n`),
  ];
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      for (const part of parts) controller.enqueue(part);
      controller.close();
    },
  });
  const size = parts.reduce((sum, { byteLength }) => sum + byteLength, 0);
  const headers = {
    'content-type': `multipart/form-data; boundary=${boundary}`,
    'content-length': `${size}`,
  };
  return { body, headers };
}
