/*
 * Plays two devices of one account: a bare test client moves mails in the service, and a full
 * runtime follows the changes. The runtime first loads the mails that are about to move, so that
 * it has local copies to update. Only the longest delay of the event loop is reported, not the
 * time of the whole move.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import {
  connectTestClient,
  listMail,
  sampleEmail,
  startTestRuntime,
  unwrap,
} from 'corvane-testing/node';
import type { Figure } from '../support/figure.ts';
import type { startServiceProcess } from './startServiceProcess.ts';
import { longestDelay, watchEventLoop } from './watchEventLoop.ts';

const batchSize = 100;
const batches = 40;

/** Follows another device that moves 4,000 mails to another folder. */
export async function measureLargeMove(
  service: Awaited<ReturnType<typeof startServiceProcess>>,
): Promise<Figure> {
  const remote = connectTestClient(service, sampleEmail);
  const runtime = await startTestRuntime(service);

  // Asks for the start of the inbox in each round. The mails just moved have left it, so the same
  // query brings the next 100, provided that the rounds run one after another.
  async function moveMails() {
    for (let batch = 0; batch < batches; batch += 1) {
      const page = await listMail(remote.client, { folderId: '2' }, { length: batchSize });
      const mails = JSON.stringify(page.dataList.map(({ mailId }) => mailId));
      const operation = { mails, op: 'move', argument: '101' };
      unwrap(await remote.client.request('MailOperateMails', operation));
    }
  }

  try {
    const account = await runtime.signIn(sampleEmail);
    await account.sync.catchUp();
    // 80 pages of 50 mails are 4,000, as many as will move, on top of those from the catch-up.
    for (let batch = 0; batch < batches * 2; batch += 1) {
      unwrap(await account.mailClient.loadMoreFolder('2'));
    }
    // The remote client runs in this process too, so its requests share the watched event loop.
    const following = await watchEventLoop(async () => {
      await moveMails();
      await account.sync.catchUp();
      // The pages are told within a second.
      await sleep(2000);
    });
    return longestDelay(`when ${batches * batchSize} mails have moved`, following);
  } finally {
    await runtime.stop();
    remote.dispose();
  }
}
