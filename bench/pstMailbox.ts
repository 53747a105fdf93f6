import { type ChildProcess, execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { readFileSync } from 'node:fs';
import { mkdir, mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { PstMailListRequest } from 'corvane-core-sdk/pst';
import type { PstMessage } from 'pst-file-writer';
import { memorySource, writeTestPst } from 'pst-file-writer/testing';
import { createPstMailboxService } from '../src/main/service/pstMailbox/createPstMailboxService.ts';
import { createPstDataSource } from '../src/main/service/pstMailbox/index.ts';
import { createPstRequestClient } from '../src/main/service/requestClient/index.ts';
import { openLocalStores } from '../src/main/service/storage/index.ts';
import { unwrap } from '../tests/support/common/unwrap.ts';
import { measureExport } from './pstMailbox/exportFigures.ts';
import { atMost, duration, type Figure } from './support/figure.ts';

export const name = 'PST export and import';

/** `PST_BENCH_GB=5` measures only the import, of a file of that size. */
const requestedGigabytes = Number(process.env.PST_BENCH_GB) || undefined;

const MAILS_PER_GIGABYTE = 10_000;
const VOCABULARY_SIZE = 20_000;

export async function run(): Promise<Figure[]> {
  if (requestedGigabytes) return inDirectory((root) => measureImport(root, requestedGigabytes));
  return [
    // First, while this process's memory holds nothing of the other measurements.
    ...(await inDirectory(measureExport)),
    ...(await inDirectory((root) => measureImport(root, 1))),
    ...(await inDirectory(measureQueries)),
  ];
}

async function inDirectory(measure: (root: string) => Promise<Figure[]>): Promise<Figure[]> {
  const root = await mkdtemp(join(tmpdir(), 'bench-pst-mailbox-'));
  try {
    return await measure(root);
  } finally {
    await rm(root, { recursive: true });
  }
}

/** Every third large mail has a file, and no two files are equal. */
function* createMails(count: number, size: 'small' | 'large'): Generator<Partial<PstMessage>> {
  const word = () => `w${Math.floor(VOCABULARY_SIZE ** Math.random()).toString(36)}`;
  for (let number = 0; number < count; number++) {
    const text = `Dear colleagues, ${Array.from({ length: size === 'large' ? 900 : 80 }, word).join(' ')}`;
    const hasFile = size === 'large' && number % 3 === 0;
    yield {
      subject: `Figures of week ${number % 52}, run${number}`,
      textBody: text,
      htmlBody: `<p>${text}</p>`,
      from: { name: `Colleague ${number % 90}`, emailAddress: `c${number % 90}@example.com` },
      to: [{ name: 'Jane Doe', emailAddress: 'jane@example.com' }],
      receivedAt: new Date(1_600_000_000_000 + number * 60_000),
      isRead: number % 1000 !== 0,
      attachments: hasFile
        ? [{ kind: 'ordinary', filename: 'data.bin', source: memorySource(randomBytes(255_000)) }]
        : [],
    };
  }
}

/** Imports and indexes as the application does, in child processes. */
async function importFile(root: string, filePath: string) {
  const stores = unwrap(await openLocalStores(root, { getSystemKey: async () => undefined }));
  const pstDataSource = createPstDataSource(stores);
  const finished = Promise.withResolvers<void>();
  let indexingAt = 0;
  const service = createPstMailboxService({
    stores,
    pstDataSource,
    trackImport: (run) => run,
    homepageLoaded: async () => undefined,
    send(_name, ...[change]) {
      if (!('status' in change) || change.status === 'importing') return;
      if (change.status === 'indexing') indexingAt = performance.now();
      else if (change.status === 'imported') finished.resolve();
      else finished.reject(new Error(`The mailbox ended as ${change.status}`));
    },
  });
  const memory = watchChildMemory();
  const startedAt = performance.now();
  const { accountId } = unwrap(await service.importMailboxFromPST({ filePath }));
  await finished.promise;
  return {
    accountId,
    client: createPstRequestClient(pstDataSource),
    importSeconds: (indexingAt - startedAt) / 1000,
    indexSeconds: (performance.now() - indexingAt) / 1000,
    peakMegabytes: memory.stop(),
    close: () => service.dispose().then(stores.close),
  };
}

/** Follows the highest peak of any child process, as the system counts it. */
function watchChildMemory() {
  let child: ChildProcess | undefined;
  let peakKilobytes = 0;
  const onChild = (message: unknown) => ({ process: child } = message as { process: ChildProcess });
  subscribe('child_process', onChild);
  const timer = setInterval(() => {
    if (!child?.pid || child.exitCode !== null) return;
    const status = readFileSync(`/proc/${child.pid}/status`, 'utf8');
    peakKilobytes = Math.max(peakKilobytes, Number(/^VmHWM:\s+(\d+)/m.exec(status)?.[1] ?? 0));
  }, 20);
  return {
    stop() {
      clearInterval(timer);
      unsubscribe('child_process', onChild);
      return Math.round(peakKilobytes / 1024);
    },
  };
}

async function measureImport(root: string, gigabytes: number): Promise<Figure[]> {
  const mails = createMails(gigabytes * MAILS_PER_GIGABYTE, 'large');
  const path = await writeTestPst(join(root, 'large.pst'), { Inbox: mails });
  const size = `${((await stat(path)).size / 1e9).toFixed(2)} GB`;

  const output = join(root, 'readpst');
  await mkdir(output);
  const startedAt = performance.now();
  await promisify(execFile)('readpst', ['-q', '-o', output, path]);
  const floorSeconds = (performance.now() - startedAt) / 1000;
  await rm(output, { recursive: true });

  const { importSeconds, indexSeconds, peakMegabytes, close } = await importFile(root, path);
  await close();
  return [
    {
      figure: `import of ${size}`,
      value: `${importSeconds.toFixed(1)} s, against ${floorSeconds.toFixed(1)} s of readpst; indexed in another ${indexSeconds.toFixed(1)} s`,
      aim: atMost(importSeconds / floorSeconds, 2, '× readpst'),
    },
    {
      figure: 'peak memory of the child processes',
      value: `${peakMegabytes} MB`,
      aim: atMost(peakMegabytes, 400, 'MB'),
    },
  ];
}

async function measureQueries(root: string): Promise<Figure[]> {
  const mails = createMails(200_000, 'small');
  const path = await writeTestPst(join(root, 'many.pst'), { Inbox: mails });
  const { accountId, client, close, ...imported } = await importFile(root, path);
  const folders = unwrap(await client.request('PSTMailboxGetMailFolderList', { accountId }));
  const folderId = folders.find(({ total }) => total)?.id;

  async function time(figure: string, query: Partial<PstMailListRequest>, limitMs: number) {
    const times: number[] = [];
    for (let round = 0; round < 5; round++) {
      const startedAt = performance.now();
      const page = unwrap(await client.request('PSTMailboxQueryMailList', { accountId, ...query }));
      times.push(performance.now() - startedAt);
      if (page.mailList.length === 0) throw new Error(`Nothing was found for ${figure}`);
    }
    return duration(figure, times.sort((a, b) => a - b)[2] ?? 0, limitMs);
  }

  const after = { id: '1000', receivedDateTime: new Date(1_600_060_000_000).toISOString() };
  const figures = [
    {
      figure: '200,000 mails',
      value: `imported in ${imported.importSeconds.toFixed(0)} s and indexed in ${imported.indexSeconds.toFixed(0)} s, within ${imported.peakMegabytes} MB`,
    },
    await time('first page of the list', { folderId }, 20),
    await time('a page near its end', { folderId, after }, 20),
    await time('first page of the 200 unread mails', { folderId, isRead: false }, 20),
    await time('search for a word of one mail', { keyword: 'run123456' }, 150),
    await time('search for a word of every mail', { keyword: 'colleagues' }, 150),
  ];
  await close();
  return figures;
}
