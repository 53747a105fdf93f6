import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { createMailExportProgressDataSource } from './createMailExportProgressDataSource.ts';
import { MailExportStore } from './MailExportStore.ts';

const change = { jobId: 'job', updatedAt: 2 };
const conflict = { code: 'MAIL_EXPORT_JOB_STATUS_CONFLICT' };

async function openStore() {
  const connection = unwrap(await createMailExportProgressDataSource(':memory:'));
  const store = new MailExportStore(connection);
  const range = { folderId: '2', startTime: 0, endTime: 9 };
  unwrap(store.createJob({ ...change, ...range, cursor: '', status: 'collecting', createdAt: 1 }));
  const append = (nextCursor: string, ...stableMimeIds: string[]) =>
    store.appendCollectedStableMimeIds({ ...change, stableMimeIds, nextCursor });
  const pending = () =>
    unwrap(store.getPendingItems({ jobId: 'job', limit: 9 })).map(
      ({ stableMimeId, sequence }) => stableMimeId + sequence,
    );
  return { connection, store, append, pending };
}

it('queues each mail once, in the order of the listing', async () => {
  const { store, append, pending } = await openStore();
  unwrap(append('first', 'z', 'a'));
  unwrap(append('second', 'a', 'm'));
  expect(pending()).toEqual(['z1', 'a2', 'm4']);
  expect(store.getJob('job').value).toMatchObject({ cursor: 'second' });
});

it('refuses changes that do not fit the status of the job or the item', async () => {
  const { connection, store, append, pending } = await openStore();
  const markDone = (stableMimeId: string) => store.markQueueItemDone({ ...change, stableMimeId });
  const startSyncing = () =>
    store.updateJobStatus({ ...change, expectedStatus: 'collecting', status: 'syncing' });
  unwrap(append('', 'a', 'b'));
  expect(markDone('a').value).toMatchObject(conflict);
  unwrap(startSyncing());
  unwrap(markDone('a'));
  for (const refused of [startSyncing(), append('late', 'c'), markDone('a')]) {
    expect(refused.value).toMatchObject(conflict);
  }
  unwrap(store.cancelJob(change));
  unwrap(store.cancelJob(change));
  expect(markDone('b').value).toMatchObject(conflict);
  expect(pending()).toEqual(['b2']);
  expect(store.cancelJob({ ...change, jobId: 'x' }).value).toMatchObject({
    reason: 'job x not found',
  });

  connection.close();
  expect(store.getJob('job').value).toMatchObject({ code: 'STORAGE_OP_ERROR' });
});
