/*
 * Uploads one generated file three times from inside the page: by plain fetch, through the SDK and
 * the bridge, and once more to cancel it midway. The counters in blocks are shared: the request
 * wrapper in startUpload counts blocks sent and answered, and a replaced file.slice counts blocks
 * read. Their differences tell how many blocks are held or under way. Measuring starts when the
 * script loads.
 */
import { ok } from 'corvane-err-utils';
import {
  webmailDiskUploadBlockSize as blockSize,
  uploadFileToDiskStorage,
} from '../../packages/corvane-core-sdk/src/drive/upload/uploadFileToDiskStorage.ts';
import { norvo } from '../../src/renderer/norvo.ts';
import { createIpcRequestClient } from '../../src/renderer/requestClient/index.ts';

export interface UploadOrder {
  serviceUrl: string;
  accessToken: string;
  email: string;
  size: number;
}

export interface UploadReport {
  plainMs: number;
  uploadMs: number;
  mostBlocksHeld: number;
  blocksUnderWayAtCancel: number;
  blocksAfterCancel: number;
}

const order: UploadOrder = JSON.parse(new URLSearchParams(location.search).get('order') ?? '');
/**
 * Bytes wrap at 256, so index 9 holds 279 - 256 = 23.
 */
const block = new Blob([new Uint8Array(blockSize).map((_, index) => index * 31)]);
const parts = Array.from({ length: Math.ceil(order.size / blockSize) }, () => block);
/**
 * The count of parts is rounded up, so the slice cuts the surplus: a size of 2.5 blocks takes 3
 * parts.
 */
const file = new File([new Blob(parts).slice(0, order.size)], 'survey.bin');
const blocks = { read: 0, sent: 0, answered: 0, mostHeld: 0 };

/** The floor: the page posts the same blocks one by one to the same service, with no SDK or bridge. */
async function uploadDirectly(): Promise<void> {
  const headers = { authorization: `Bearer ${order.accessToken}` };
  const base = `${order.serviceUrl}/attachment`;
  const { uploadid } = await (
    await fetch(`${base}/gcreatefile?size=${file.size}`, { headers })
  ).json();
  for (let start = 0; start < file.size; start += blockSize) {
    const part = file.slice(start, start + blockSize);
    const body = new FormData();
    body.append(file.name, part);
    // The range counts its last byte in: the first 100 bytes are bytes=0-99. The final part may be
    // shorter than a block, so its own size is used.
    const response = await fetch(`${base}/gupload?uploadid=${uploadid}`, {
      method: 'POST',
      headers: { ...headers, NDPartition: `bytes=${start}-${start + part.size - 1}` },
      body,
    });
    if ((await response.json()).code !== '0') throw new Error('The service refused a block.');
  }
}

function startUpload(onProgress?: () => void) {
  const client = createIpcRequestClient(order.email);
  const request: typeof client.request = async (key, parameters) => {
    // 1 for a block and 0 for other requests, which pass through without changing the counters.
    const count = Number(key === 'AttachmentUploadChunk');
    blocks.sent += count;
    const response = await client.request(key, parameters);
    blocks.answered += count;
    return response;
  };
  const { promise: finished, resolve, reject } = Promise.withResolvers<void>();
  const { cancel } = uploadFileToDiskStorage(
    { requestClient: { request } },
    file,
    { owner: order.email, driveType: 'NetDisk' },
    {
      onProgress,
      attempts: { noted: Promise.resolve(ok(() => false)) },
      onStored: () => undefined,
      onFinish: (result) => (result.isOk() ? resolve() : reject(new Error(result.value.reason))),
    },
  );
  return { finished, cancel };
}

async function timeOf(action: () => Promise<void>): Promise<number> {
  const start = performance.now();
  await action();
  return performance.now() - start;
}

async function measure(): Promise<UploadReport> {
  const plainMs = await timeOf(uploadDirectly);
  // Replaced after the plain upload, so its slices don't count. Going through the prototype avoids
  // calling this function again. With 3 blocks read and 1 answered, the next read makes 4 - 1 = 3
  // held.
  file.slice = (...range) => {
    blocks.mostHeld = Math.max(blocks.mostHeld, ++blocks.read - blocks.answered);
    return File.prototype.slice.apply(file, range);
  };
  const uploadMs = await timeOf(() => startUpload().finished);
  // Taken now, because the cancelled upload below goes on changing the counter.
  const mostBlocksHeld = blocks.mostHeld;

  const progressed = Promise.withResolvers<void>();
  // Later progress calls also set timers, but just the first one to fire settles the promise.
  const upload = startUpload(() => setTimeout(progressed.resolve, 5));
  await progressed.promise;
  upload.cancel();
  // Copies the counters right after cancelling. With 6 sent and 4 answered, 2 were under way;
  // whatever is sent in the following second counts as started too late.
  const { sent, answered } = blocks;
  await new Promise((resolve) => setTimeout(resolve, 1000));
  return {
    plainMs,
    uploadMs,
    mostBlocksHeld,
    blocksUnderWayAtCancel: sent - answered,
    blocksAfterCancel: blocks.sent - sent,
  };
}

const report = (outcome: UploadReport | string) => Reflect.get(norvo, 'bench').report(outcome);
// A failure is reported as text, so the waiting main process gets an answer in that case too.
measure().then(report, (error) => report(String(error)));
