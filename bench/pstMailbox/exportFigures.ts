import { mkdir, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { sampleEmail, startTestRuntime, unwrap } from 'corvane-testing/node';
import { isActiveMailExportTask } from '../../src/common/bridge/mailExport.ts';
import { createExportClient } from '../../src/main/service/mailExport/testing/createExportClient.ts';
import { atMost, type Figure } from '../support/figure.ts';
import { startServiceProcess } from '../sync/startServiceProcess.ts';
import { longestDelay, watchEventLoop } from '../sync/watchEventLoop.ts';

const MAIL_COUNT = Number(process.env.PST_BENCH_EXPORT_MAILS) || 10_000;
const LARGE_FILE_COUNT = 50;
const LARGE_FILE_BYTES = 10_000_000;
/** The percentage at which half of the mail is written. */
const HALFWAY_PERCENT = 60;

/** Exports a mailbox of many small mails with large attachments spread among them. */
export async function measureExport(root: string): Promise<Figure[]> {
  await using service = await startServiceProcess(0);
  for (let number = 0; number < LARGE_FILE_COUNT; number++) {
    await service.send('receiveMail', {
      from: { email: 'a@port.example' },
      subject: `Survey ${number}`,
      date: Date.now() - number * 86_400_000,
      largeFile: { name: 'survey.bin', size: LARGE_FILE_BYTES },
      folderId: ['1', '2', '3', '6'][number % 4],
    });
  }
  await service.send('fillMailbox', { mails: MAIL_COUNT });
  const runtime = await startTestRuntime(service, { userRootPath: join(root, 'client') });
  try {
    const account = await runtime.signIn(sampleEmail);
    await account.sync.catchUp();
    await account.localMailSearch.whenIndexed();
    // The application loads this as one bundled chunk; from source, stripping its types is slow.
    await import('../../src/main/service/mailExport/exportPst.ts');
    const directory = join(root, 'export');
    await mkdir(directory);
    const client = createExportClient(runtime, directory);

    const toMegabytes = (bytes: number) => Math.round(bytes / 1e6);
    const before = toMegabytes(process.memoryUsage.rss());
    const peaks = { first: 0, second: 0 };
    const watched = await watchEventLoop(async () => {
      unwrap(await client.create());
      for (;;) {
        const task = await client.latest();
        if (!task || task.pause || !isActiveMailExportTask(task)) return;
        const half = task.progress.percent < HALFWAY_PERCENT ? 'first' : 'second';
        peaks[half] = Math.max(peaks[half], toMegabytes(process.memoryUsage.rss()));
        await setTimeout(50);
      }
    });
    const task = await client.latest();
    if (task?.status !== 'completed')
      throw new Error(`The export ended as ${JSON.stringify(task)}`);
    const [file = ''] = await readdir(directory);
    const { size } = await stat(join(directory, file));
    return [
      {
        figure: `export of ${task.completedMailCount} mails, ${toMegabytes(size)} MB`,
        value: `${(watched.totalMs / 1000).toFixed(0)} s`,
      },
      longestDelay('during the export', watched),
      {
        figure: 'memory growth in the second half of the export',
        value: `${peaks.second - peaks.first} MB (${before} MB before, peaks ${peaks.first} and ${peaks.second} MB)`,
        aim: atMost(peaks.second - peaks.first, 50, 'MB'),
      },
    ];
  } finally {
    await runtime.stop();
  }
}
