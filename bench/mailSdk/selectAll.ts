/*
 * Measures flagging a whole folder as one batch task, and how its time grows with the size of the
 * folder. `flagAll` does a complete run on a service of its own: it starts the task, makes a
 * request fail about half-way, retries, and counts the mails left without a flag. It runs with
 * 20,000 and then 200,000 mails, and the two times per mail are compared.
 */
import { colleagueEmail, connectTestSdk, unwrap } from 'corvane-testing/node';
import { startDevService } from '../../dev-service/index.ts';
import { atMost, type Figure } from '../support/figure.ts';

const smallCount = 20_000;
const largeCount = 200_000;
const folderId = '3';

/** Flags every mail of a folder that is on screen, with one request failing half-way. */
export async function measureSelectAll(): Promise<Figure[]> {
  const small = await flagAll(smallCount);
  const large = await flagAll(largeCount);
  // Time per mail in the large folder divided by that in the small one; 1 means linear growth.
  // With 24 s for 200,000 and 2 s for 20,000, that is 0.12 ms / 0.10 ms = 1.20.
  const growth = large.totalMs / largeCount / (small.totalMs / smallCount);
  const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`;
  return [
    {
      figure: 'select all and flag, with one retry',
      value: `${seconds(large.totalMs)} (collecting ${seconds(large.collectMs)}), ${large.reports} progress reports`,
    },
    {
      figure: 'time per mail, 200,000 against 20,000',
      value: `${growth.toFixed(2)} × (20,000 took ${seconds(small.totalMs)})`,
      aim: atMost(growth, 1.5, '×'),
    },
    {
      figure: 'mails left unflagged',
      value: `${large.missed}`,
      aim: atMost(large.missed, 0, 'mails'),
    },
  ];
}

async function flagAll(count: number) {
  const service = await startDevService();
  service.control.fillMailbox({ email: colleagueEmail, mails: count, folderId });
  const { sdk, client, dispose } = await connectTestSdk(service, colleagueEmail);
  try {
    sdk.mailSDK.getNavigationRM().onUpdate(() => undefined);
    const list = sdk.mailSDK.getMailListRMV2({ folderId }, 50, 'from');
    list.onUpdate(() => undefined);
    // Loads a single page of 50 rows. The task gets the folder as a query, so it has to reach the
    // mails that the list has not loaded.
    unwrap(await list.loadNextPage());

    const start = performance.now();
    const task = unwrap(
      sdk.mailSDK.createBatchMarkAsFollowUpMatterByQueryParams({
        itemType: 'mail',
        queryParams: { folderId },
      }),
    );
    let collectMs = 0;
    let reports = 0;
    let hasFailed = false;
    task.onUpdate(({ taskResult, done = 0 }) => {
      reports += 1;
      // Each report of this phase overwrites the value, so the time of the last one remains.
      if (taskResult.phase === 'Collecting') collectMs = performance.now() - start;
      else if (!hasFailed && done >= count / 2) {
        // The retry reports to this listener too, with at least half done again at some point. The
        // flag keeps it from ordering a second failure.
        hasFailed = true;
        service.control.failNext({ request: 'MailOperateMails', failure: { status: 400 } });
      }
    });
    // The failure must really have stopped the task, or the measured time would contain no retry.
    if ((await task.whenStopped()).taskStatus !== 'Failed') throw new Error('No request failed.');
    task.retry();
    if ((await task.whenStopped()).taskStatus !== 'Done') throw new Error('The retry failed.');
    const totalMs = performance.now() - start;

    // Asks the service for its total of flagged mails instead of relying on the task's own count,
    // so mails lost around the failure show up as missed.
    const query = JSON.stringify({ folderId, flagId: '1' });
    const flagged = unwrap(
      await client.request('MailQueryListIds', { query, session: '0', offset: 0 }),
    );
    return { totalMs, collectMs, reports, missed: count - flagged.total };
  } finally {
    dispose();
    await service.stop();
  }
}
