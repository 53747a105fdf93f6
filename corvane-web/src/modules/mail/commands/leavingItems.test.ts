import { expect, it } from 'vitest';
import { isTakenTo, noteLeaving } from './leavingItems.ts';

it('knows the folder to which the latest command takes an item, unless it has failed', async () => {
  const move = (id: string, toFolderId: string, isSuccess: boolean) =>
    noteLeaving([id], { fromFolderId: '2', toFolderId }, Promise.resolve({ isSuccess }));
  const running = move('moved', '101', true);
  expect(isTakenTo('moved', { toFolderId: '101' })).toBe(true);
  await running;
  await move('moved twice', '101', true);
  await move('moved twice', '6', true);
  await move('left behind', '101', false);
  const ids = ['moved', 'moved twice', 'left behind', 'untouched'];
  expect(ids.filter((id) => isTakenTo(id, { toFolderId: '101' }))).toEqual(['moved']);
});
