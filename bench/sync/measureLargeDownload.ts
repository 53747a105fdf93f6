/*
 * Has the service receive a mail with a 1 GB attachment, saves that through the client's page
 * interface, and watches the event loop and the memory meanwhile. Afterwards it fetches the
 * attachment again straight from the service and compares digests, so a fast but damaged download
 * can't pass. The client gets a directory of its own, apart from the one that other phases share.
 */
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { join } from 'node:path';
import { deserializeResult } from 'corvane-err-utils';
import { openPage, sampleEmail, startTestRuntime, unwrap } from 'corvane-testing/node';
import { buildDownloadAttachmentSchemeUri } from '../../src/common/customProtocol/index.ts';
import { defaultOfflineCacheSettings } from '../../src/main/service/offlineCache/settingsStore.ts';
import { atMost, type Figure } from '../support/figure.ts';
import type { startServiceProcess } from './startServiceProcess.ts';
import { longestDelay, watchEventLoop } from './watchEventLoop.ts';

const megabyte = 1024 * 1024;
const size = 1024 * megabyte;
const name = 'survey.bin';

/**
 * Hashes chunk by chunk, so that 1 GB never has to be in memory at once. Where the chunks are cut
 * doesn't affect the digest, which lets a network stream be compared with a file stream.
 */
async function digestOf(chunks: AsyncIterable<Uint8Array>): Promise<string> {
  const digest = createHash('sha256');
  for await (const chunk of chunks) digest.update(chunk);
  return digest.digest('hex');
}

/** Saves a 1 GB attachment by the longest path: measured on its way for the offline cache. */
export async function measureLargeDownload(
  service: Awaited<ReturnType<typeof startServiceProcess>>,
  folder: string,
): Promise<Figure[]> {
  // The mail has to be in the service before the client signs in and catches up. The reply holds
  // its id, needed for the download.
  const mail = { from: { email: 'a@port.example' }, subject: 'Large', largeFile: { name, size } };
  const mailId: string = JSON.parse(await service.send('receiveMail', mail)).result;
  const runtime = await startTestRuntime(service, { userRootPath: join(folder, 'download') });
  try {
    const account = await runtime.signIn(sampleEmail);
    unwrap(await account.refreshOfflineModeGray());
    await account.sync.catchUp();
    await account.localMailSearch.whenIndexed();
    const page = openPage(runtime.bridge);
    await page.offlineCacheSettings.replace({
      accountId: sampleEmail,
      settings: { ...defaultOfflineCacheSettings, attachmentPolicy: { mode: 'unlimited' } },
    });

    const uri = buildDownloadAttachmentSchemeUri({ mailId, attachmentId: '1', name });
    // Taken after the sync and the indexing, so their memory isn't counted as growth. Since `peak`
    // starts here, the growth can't be negative.
    const before = process.memoryUsage.rss();
    let peak = before;
    // Resident memory includes buffers outside the JavaScript heap. The timer is cleared when the
    // try block is left, also after an error.
    using _sampler = setInterval(() => {
      peak = Math.max(peak, process.memoryUsage.rss());
    }, 20);
    // Set from inside the watched work, because `watchEventLoop` returns only timings.
    let path = '';
    const download = await watchEventLoop(async () => {
      const saved = await page.downloadFile.downloadAttachment(sampleEmail, uri);
      path = unwrap(deserializeResult(saved)).downloadedFilePath ?? '';
    });
    // Has to be worked out before the digests: the sampler is still running, and hashing two
    // streams could raise the peak.
    const growth = (peak - before) / megabyte;

    const data = JSON.stringify({ mailId, fileId: '1' });
    const query = new URLSearchParams({ data, accesstoken: service.accessToken });
    const { body } = await fetch(`${service.url}/v1/attachment?${query}`);
    // Reads the two streams one after the other, outside the watch, so checking costs the measured
    // download nothing.
    if (!body || (await digestOf(body)) !== (await digestOf(createReadStream(path)))) {
      throw new Error('The saved attachment differs from the served one.');
    }
    // The size is 1,024 MB, so a download of 8,000 ms gives 128 MB/s.
    const rate = size / megabyte / (download.totalMs / 1000);
    return [
      { figure: 'saving a 1 GB attachment', value: `${rate.toFixed(0)} MB/s, equal digest` },
      {
        figure: 'memory growth while saving it',
        value: `${growth.toFixed(0)} MB`,
        aim: atMost(growth, 100, 'MB'),
      },
      longestDelay('while saving it', download),
    ];
  } finally {
    await runtime.stop();
  }
}
