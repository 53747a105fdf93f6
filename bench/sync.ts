/*
 * Runs the client's sync code in this process against a service in another one and returns the
 * timings as figures. `measureFill` creates a client directory, `fillMailDb` then enlarges its
 * mail.db directly, and the later phases reopen that same directory, so their order matters. Each
 * phase has a runtime of its own and stops it before returning, which lets `run` fill, copy and
 * replace the database file between phases. Event loop delays come from `watchEventLoop`, while
 * `measurePlainFill` gives the rate that the client's own filling is compared with.
 */
import { copyFile, mkdtempDisposable, rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { EncodedListQuery } from 'corvane-request-routes';
import { listMail, openPage, sampleEmail, startTestRuntime, unwrap } from 'corvane-testing/node';
import { MainToRendererPushEventDispatcherEventName } from '../src/common/bridge/eventDispatcher.ts';
import { getAccountInstance } from '../src/main/service/accountInstance/index.ts';
import {
  getAccountDatabasePaths,
  resolveRegisteredAccountRoot,
} from '../src/main/service/storage/index.ts';
import { atLeast, atMost, duration, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';
import { commonWord, fillMailDb, rareWord, wordBeginning } from './sync/fillMailDb.ts';
import { measureLargeDownload } from './sync/measureLargeDownload.ts';
import { measureLargeMove } from './sync/measureLargeMove.ts';
import { measureOfflineCache } from './sync/measureOfflineCache.ts';
import { measurePlainFill } from './sync/measurePlainFill.ts';
import { startServiceProcess } from './sync/startServiceProcess.ts';
import { longestDelay, watchEventLoop } from './sync/watchEventLoop.ts';

export const name = 'Local cache and synchronisation';

/**
 * The service holds 20,000 mails, which reach the client over HTTP. The other 200,000 are written
 * straight into mail.db, so the service knows nothing of them.
 */
const servedMails = 20_000;
const cachedMails = 200_000;
/** Some 15 seconds after heavy work, V8 shrinks its heap once, which is not idle load. */
const settleMs = 25_000;
const idleMs = 10_000;
const inbox = { folderId: '2' };

type Service = Awaited<ReturnType<typeof startServiceProcess>>;

export async function run(): Promise<Figure[]> {
  // Both are disposed of in reverse order, also after an error: first the folder is removed, then
  // the service process is ended.
  await using service = await startServiceProcess(servedMails);
  await using folder = await mkdtempDisposable(join(tmpdir(), 'bench-sync-'));
  const userRootPath = join(folder.path, 'client');
  // The first pass warms up the service, which would otherwise favour whoever comes second.
  await measurePlainFill(service, folder.path);
  // Each pass drops and recreates its table in plain.db, so the second one does the same inserts
  // as the first.
  const plainRate = await measurePlainFill(service, folder.path);
  const { figures, mailDbPath } = await measureFill(service, userRootPath, plainRate);
  figures.push(...(await measureLargeDownload(service, folder.path)));
  // Needs mail.db to be closed, which holds because `measureFill` has stopped its runtime.
  await fillMailDb(mailDbPath, cachedMails);
  figures.push(...(await measureFullCache(service, userRootPath)));
  // The clean-up drops the bodies, which the full sync is to delete.
  const filledDbPath = join(folder.path, 'filled.db');
  // Taken between two phases, while no runtime has the database open, and after the large cache
  // has been measured.
  await copyFile(mailDbPath, filledDbPath);
  figures.push(...(await measureOfflineCache(service, userRootPath)));
  // Puts the mails with their bodies back in place of the cleaned-up database, before the next
  // runtime opens it.
  await rename(filledDbPath, mailDbPath);
  // The arguments are evaluated from left to right, so the move comes last. It takes 4,000 mails
  // out of the service's inbox, which no other phase then has to cope with.
  figures.push(await measureFullSync(service, userRootPath), await measureLargeMove(service));
  return figures;
}

/**
 * Signs in to an empty client directory and pages through the inbox until nothing is left. It also
 * hands back the database paths, which the caller needs to enlarge and swap the file.
 */
async function measureFill(service: Service, userRootPath: string, plainRate: number) {
  const runtime = await startTestRuntime(service, { userRootPath });
  try {
    const account = await runtime.signIn(sampleEmail);
    await account.sync.catchUp();
    // Counting starts after the first catch-up, so mails that it brought are neither timed nor
    // counted.
    let count = 0;
    const fill = await watchEventLoop(async () => {
      // A page counts as 50 mails, and the last one, without `hasMore`, isn't counted. Pages of
      // 50, 50 and 20 mails give 100.
      while (unwrap(await account.mailClient.loadMoreFolder(inbox.folderId)).hasMore) count += 50;
    });
    // With 19,000 mails in 10,000 ms this is 1,900 mails/s. Against a plain rate of 3,000 that is
    // 0.63, which meets the aim of 0.5.
    const rate = count / (fill.totalMs / 1000);
    const root = unwrap(await resolveRegisteredAccountRoot(runtime.stores, sampleEmail));
    const figures = [
      {
        figure: 'filling the cache',
        value: `${rate.toFixed(0)} mails/s; plain HTTP and SQL: ${plainRate.toFixed(0)}`,
        aim: atLeast(rate / plainRate, 0.5, '× the plain rate'),
      },
      longestDelay('while filling', fill),
    ];
    return { figures, ...getAccountDatabasePaths(root) };
  } finally {
    await runtime.stop();
  }
}

/**
 * Restores the account from the enlarged mail.db instead of signing in again. The order of the
 * steps matters: the searches need the finished index, the idle measurement needs the searches to
 * be over, and the new mail comes last because it causes fresh work.
 */
async function measureFullCache(service: Service, userRootPath: string): Promise<Figure[]> {
  const runtime = await startTestRuntime(service, { userRootPath });
  try {
    await runtime.restoreAccounts([sampleEmail]);
    const account = unwrap(await getAccountInstance(runtime.accounts, sampleEmail));
    unwrap(await account.refreshOfflineModeGray());
    const indexing = await watchEventLoop(account.localMailSearch.whenIndexed);
    const figures: Figure[] = [
      {
        figure: `indexing ${cachedMails} mails`,
        value: `${(indexing.totalMs / 1000).toFixed(0)} s`,
      },
      longestDelay('while indexing', indexing),
    ];

    // The median of seven rounds, so that a slow first round doesn't decide the result. A page
    // with fewer than 50 mails is an error, because its time would say nothing about a full
    // window.
    async function list(query: EncodedListQuery, mailSearchSource: string, offset = 0) {
      const times: number[] = [];
      for (let round = 0; round < 7; round += 1) {
        const startedAt = performance.now();
        const page = await listMail(account.requestClient, query, { mailSearchSource, offset });
        times.push(performance.now() - startedAt);
        if (page.dataList.length !== 50)
          throw new Error(`No full page for ${JSON.stringify(query)}`);
      }
      return median(times);
    }
    // The larger offset must leave a full page under the narrowest filter. `fillMailDb` gives an
    // attachment to every third mail, which makes 66,667 of 200,000, so more than 6,000 still
    // follow offset 60,000.
    for (const filter of [{}, { hasRead: true }, { hasAttachment: true }]) {
      for (const offset of [0, 60_000]) {
        const time = await list({ ...inbox, ...filter }, 'cache', offset);
        figures.push(duration(`window at ${offset}, filter ${JSON.stringify(filter)}`, time, 20));
      }
    }
    // The rare word is in one of 2,000 filled mails, so 100 mails match, enough for the full page
    // that `list` demands.
    figures.push(
      duration('search for a rare word', await list({ keyword: rareWord }, 'local'), 50),
      duration(
        'search for a word in every mail',
        await list({ keyword: commonWord }, 'local'),
        150,
      ),
    );

    // Here the time of a search doesn't matter, only how long the seven rounds block the event
    // loop.
    const typing = await watchEventLoop(() => list({ keyword: wordBeginning }, 'local'));
    figures.push(longestDelay('while searching for the beginning of many words', typing));

    // Two consecutive spans: the first takes in the heap shrinking after the heavy work and is
    // only reported, the second is held against the aim.
    const settling = await measureCpuPercent(settleMs);
    const percent = await measureCpuPercent(idleMs);
    figures.push({
      figure: 'idle CPU',
      value: `${percent.toFixed(2)} %; ${settling.toFixed(2)} % in the first ${settleMs / 1000} s after indexing`,
      aim: atMost(percent, 1, '%'),
    });

    // The listener is in place before the mail is sent, so a quick push can't be missed. It notes
    // the time itself, and later events change nothing, since a promise resolves once.
    const arrival = Promise.withResolvers<number>();
    openPage(runtime.bridge).mainToRendererEventDispatcher.on(
      MainToRendererPushEventDispatcherEventName,
      (_push, { eventName }) =>
        eventName === 'MailIncrementUpdate' && arrival.resolve(performance.now()),
    );
    const sentAt = performance.now();
    await service.send('receiveMail', { from: { email: 'a@port.example' }, subject: 'New' });
    figures.push(duration('new mail to the page', (await arrival.promise) - sentAt, 1000));
    return figures;
  } finally {
    await runtime.stop();
  }
}

/**
 * Opens the restored mail.db, whose filled mails the service doesn't have. The first catch-up
 * takes ordinary syncing out of the way, so that the watch sees the forced full sync, including
 * the update of the search index.
 */
async function measureFullSync(service: Service, userRootPath: string): Promise<Figure> {
  const runtime = await startTestRuntime(service, { userRootPath });
  try {
    await runtime.restoreAccounts([sampleEmail]);
    const account = unwrap(await getAccountInstance(runtime.accounts, sampleEmail));
    unwrap(await account.refreshOfflineModeGray());
    await account.sync.catchUp();
    await service.send('forceFullSync');
    const cleanUp = await watchEventLoop(async () => {
      await account.sync.catchUp();
      await account.localMailSearch.whenIndexed();
    });
    return longestDelay('in a full sync', cleanUp);
  } finally {
    await runtime.stop();
  }
}

/**
 * The share of one core that this process uses, over all its threads. `cpuUsage` counts
 * microseconds, hence the division by 10: 50,000 µs in 10,000 ms are 0.5 %.
 */
async function measureCpuPercent(durationMs: number): Promise<number> {
  const before = process.cpuUsage();
  await sleep(durationMs);
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 10 / durationMs;
}
