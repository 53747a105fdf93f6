import { setImmediate } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { type ListUpdate, ListUpdateQueue } from './ListUpdateQueue.ts';

it('merges waiting work, and lets a reload replace it', async () => {
  const handled: ListUpdate[] = [];
  const queue = new ListUpdateQueue(async (update) => handled.push(update));
  queue.enqueueNextPage();
  queue.enqueueCheck({ updated: ['dropped'] });
  const id = queue.enqueueReload(true);
  expect([queue.enqueueReload(false), queue.enqueueReload(true)]).toEqual([id, id]);
  queue.enqueueCheck({ updated: ['a', 'b'] });
  queue.enqueueCheck({ updated: ['b', 'c'] });
  await setImmediate();

  expect(handled).toMatchObject([
    { type: 'loadNextPage' },
    { type: 'reload', isSilence: false },
    { type: 'checkNewMail', ids: { updated: ['a', 'b', 'c'] } },
  ]);
});
