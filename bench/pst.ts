import { fork } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { copyFile, mkdtemp, open, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ok } from 'corvane-err-utils';
import { type PstMessage, writePst } from 'pst-file-writer';
import { FileSink } from '../packages/pst-file-writer/test-support/fileSink.ts';
import { memorySource } from '../packages/pst-file-writer/test-support/memorySource.ts';
import { atLeast, atMost, type Figure } from './support/figure.ts';

export const name = 'Writing a PST file';

interface Measurement {
  byteLength: number;
  seconds: number;
  copySeconds: number;
  longestHoldMs: number;
  peakMegabytes: number;
  /** What the process took before the first mail. */
  idleMegabytes: number;
}

/** Each archive is written by a process of its own, so that its memory can be told. */
export async function run(): Promise<Figure[]> {
  const typical = await measureApart('typical');
  const small = await measureApart('small');
  const speed = (seconds: number) => `${Math.round(typical.byteLength / seconds / 1e6)} MB/s`;
  const share = Math.round((100 * typical.copySeconds) / typical.seconds);
  return [
    {
      figure: '1 GB of mail, against copying the file',
      value: `${speed(typical.seconds)}, ${share} % of ${speed(typical.copySeconds)}`,
      aim: atLeast(share, 50, '%'),
    },
    {
      figure: 'memory for 200,000 mails in one folder',
      value: `${small.peakMegabytes - small.idleMegabytes} MB above the idle process's ${small.idleMegabytes} MB, in ${small.seconds.toFixed(1)} s`,
      aim: atMost(small.peakMegabytes - small.idleMegabytes, 200, 'MB'),
    },
    {
      figure: 'longest hold of the event loop',
      value: `${Math.max(typical.longestHoldMs, small.longestHoldMs)} ms`,
      aim: atMost(Math.max(typical.longestHoldMs, small.longestHoldMs), 50, 'ms'),
    },
  ];
}

const ATTACHMENT = randomBytes(240_000);
const PARAGRAPH = '<p>Dear colleagues, please find the figures of this week below.</p>\r\n';

const ARCHIVES: Record<string, { count: number; createMail: (number: number) => PstMessage }> = {
  /** 80 KB each: text and HTML, and every third one with a file. */
  typical: {
    count: 12_500,
    createMail: (number) => ({
      ...createSmallMail(number),
      htmlBody: PARAGRAPH.repeat(180),
      attachments:
        number % 3 === 0
          ? [{ kind: 'ordinary', filename: 'figures.xlsx', source: memorySource(ATTACHMENT) }]
          : [],
    }),
  },
  small: { count: 200_000, createMail: createSmallMail },
};

function createSmallMail(number: number): PstMessage {
  return {
    subject: `Re: Figures of week ${number % 52}, run ${number}`,
    textBody: 'Dear colleagues, please find the figures of this week below.\r\n'.repeat(12),
    htmlBody: PARAGRAPH.repeat(20),
    attachments: [],
    from: { name: `Colleague ${number % 90}`, emailAddress: `c${number % 90}@example.com` },
    to: [
      { name: 'Jane Doe', emailAddress: 'jane@example.com' },
      { name: 'Finance', emailAddress: 'finance@example.com' },
    ],
    internetMessageId: `<${number}@example.com>`,
    sentAt: new Date(1_600_000_000_000 + number * 60_000),
    receivedAt: new Date(1_600_000_001_000 + number * 60_000),
    isRead: true,
  };
}

async function measure({ count, createMail }: (typeof ARCHIVES)[string]): Promise<Measurement> {
  const directory = await mkdtemp(join(tmpdir(), 'bench-pst-'));
  try {
    const path = join(directory, 'archive.pst');
    const idleMegabytes = getPeakMegabytes();
    const holds = watchEventLoop();
    const start = performance.now();
    const sink = await FileSink.create(path);
    const written = await writePst(
      { sink, store: { displayName: 'Bench' }, createStoreRecordKey: () => ok(randomBytes(16)) },
      async (writer) => {
        const inbox = writer.createFolder(writer.root, { name: 'Inbox' });
        if (inbox.isErr()) return inbox;
        for (let number = 0; number < count; number++) {
          const added = await writer.addMessage(inbox.value, createMail(number));
          if (added.isErr()) return added;
        }
        return ok();
      },
    );
    if (written.isErr()) throw new Error(written.value.reason);
    await sink.sync();
    const seconds = (performance.now() - start) / 1000;
    const longestHoldMs = holds.stop();
    await sink.close();
    const peakMegabytes = getPeakMegabytes();
    const copySeconds = await timeCopy(path, join(directory, 'copy.pst'));
    return {
      byteLength: written.value.byteLength,
      seconds,
      copySeconds,
      longestHoldMs,
      peakMegabytes,
      idleMegabytes,
    };
  } finally {
    await rm(directory, { recursive: true });
  }
}

/** As the system counts it for this program: other counts begin with the peak of the parent. */
function getPeakMegabytes(): number {
  const kilobytes = /^VmHWM:\s+(\d+)/m.exec(readFileSync('/proc/self/status', 'utf8'))?.[1];
  return Math.round(Number(kilobytes) / 1024);
}

async function timeCopy(from: string, to: string): Promise<number> {
  const start = performance.now();
  await copyFile(from, to);
  const copy = await open(to, 'r+');
  await copy.sync();
  await copy.close();
  return (performance.now() - start) / 1000;
}

/** Notes the longest time between two turns of the event loop. */
function watchEventLoop(): { stop(): number } {
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  return {
    stop() {
      clearInterval(timer);
      return Math.round(longest);
    },
  };
}

async function measureApart(archive: string): Promise<Measurement> {
  const child = fork(import.meta.filename, [archive]);
  return new Promise((resolve, reject) => {
    child.once('message', (measurement: Measurement) => resolve(measurement));
    child.once('exit', (code) => reject(new Error(`The measuring process ended with ${code}`)));
  });
}

const archive = process.send && ARCHIVES[process.argv[2] ?? ''];
if (archive) process.send?.(await measure(archive));
