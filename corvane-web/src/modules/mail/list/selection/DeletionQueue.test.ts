/*
 * Specifies how DeletionQueue turns key presses into deletions while the list changes underneath.
 * startList simulates a list of six rows: press and mark act as the user, respond plays the
 * service's answer together with the list's update, and sent records the requests in order. A
 * request stays open until a test calls respond, so each test decides what happens in the
 * meantime.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { DeletionQueue, type Marked } from './DeletionQueue.ts';

/**
 * following holds the rows below in list order: "D" gives "E" and "F".
 */
const rowOf = (id: string): Marked<string> => ({
  id,
  isRow: true,
  following: [...'ABCDEF'.slice('ABCDEF'.indexOf(id) + 1)],
  target: id,
});

/** A list of "A" to "F" with the cursor on "A", whose service responds when the test says so. */
function startList() {
  let rows = [...'ABCDEF'];
  let cursor = 'A';
  const sent: string[] = [];
  const responses = new Map<string, (isDeleted: boolean) => void>();
  // Each request stays pending until respond finds its resolver by the target.
  const queue = new DeletionQueue<string>((target) => {
    sent.push(target);
    return new Promise((resolve) => responses.set(target, resolve));
  });
  // Undefined means that ticked rows are marked instead of a single one; the cursor then stays
  // where it is.
  const mark = (id: string | undefined) => {
    cursor = id ?? cursor;
    queue.show(id);
  };
  return {
    sent,
    mark,
    queue,
    press: (count = 1, isRepeat = false) => {
      for (let press = 0; press < count; press++) queue.press(rowOf(cursor), { isRepeat });
    },
    pressOnTicked: (ids: string, isRepeat = false) =>
      queue.press({ id: ids, isRow: false, following: [], target: ids }, { isRepeat }),
    /** Another command, or another device, takes a row away. */
    remove(id: string) {
      rows = rows.filter((row) => row !== id);
    },
    // The list moves on before the promise resolves, so the queue has been told the next row when
    // it handles the answer. isRenderedLate skips the mark, as if the deleted row were still on
    // screen. The last await lets reactions to the resolved promise run before the test checks.
    async respond(id: string, { isDeleted = true, isRenderedLate = false } = {}) {
      const next = rows[rows.indexOf(id) + 1];
      if (isDeleted) {
        rows = rows.filter((row) => !id.includes(row));
        queue.moveOn([...id], next ? rowOf(next) : undefined);
        if (cursor === id && !isRenderedLate) mark(next);
      }
      responses.get(id)?.(isDeleted);
      await Promise.resolve();
    },
  };
}

it('deletes one row for each press, and waits for the list to move on', async () => {
  const list = startList();
  list.press(3);
  expect(list.sent).toEqual(['A']);
  await list.respond('A');
  await list.respond('B');
  await list.respond('C');
  expect(list.sent).toEqual(['A', 'B', 'C']);
  expect(list.queue.isDeleting.getValue()).toBe(false);
});

it('takes a press on a deleted row that is still on screen for the next one', async () => {
  const list = startList();
  list.press();
  await list.respond('A', { isRenderedLate: true });
  list.press();
  expect(list.sent).toEqual(['A', 'B']);
});

it.each<[string, string | undefined]>([
  ['another row', 'D'],
  ['ticked rows', undefined],
])('drops waiting presses once %s are marked', async (_name, marked) => {
  const list = startList();
  // Only the first of the six presses goes out; marking B later does not revive the other five.
  list.press(6);
  list.mark(marked);
  await list.respond('A');
  list.mark('B');
  expect(list.sent).toEqual(['A']);
});

it('deletes a row that is marked while another one is on its way out', async () => {
  const list = startList();
  // The press left waiting on A is dropped once D is marked, so B stays; the one left waiting on D
  // goes on to E.
  list.press(2);
  list.mark('D');
  list.press(2);
  expect(list.sent).toEqual(['A', 'D']);
  await list.respond('A');
  expect(list.queue.isDeleting.getValue()).toBe(true);
  await list.respond('D');
  expect(list.sent).toEqual(['A', 'D', 'E']);
});

it('sends no second request for what is on its way out', async () => {
  const list = startList();
  list.press();
  list.mark('D');
  list.mark('A');
  list.press();
  list.pressOnTicked('BC');
  list.pressOnTicked('BC');
  expect(list.sent).toEqual(['A', 'BC']);
});

it('deletes no row by a press that was meant for the ticked ones before it', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { queue, sent } = startList();
  // With returnedAt set to now, a press at once is ignored, and so is a repeat 500 ms later; a new
  // press at that time counts.
  const row = { ...rowOf('A'), returnedAt: performance.now() };
  queue.press(row, { isRepeat: false });
  vi.advanceTimersByTime(500);
  // The key is still held.
  queue.press(row, { isRepeat: true });
  expect(sent).toEqual([]);
  queue.press(row, { isRepeat: false });
  expect(sent).toEqual(['A']);
});

it('drops waiting presses when a deletion fails, and takes the next press', async () => {
  const list = startList();
  list.press(3);
  await list.respond('A', { isDeleted: false });
  expect(list.sent).toEqual(['A']);
  list.press();
  expect(list.sent).toEqual(['A', 'A']);
});

it('deletes the next row as it was marked by the press on it, unless another command takes it', async () => {
  const list = startList();
  list.press();
  await list.respond('A', { isRenderedLate: true });
  // The queue has heard of B through moveOn, yet the request carries the target of the press
  // itself, and a press without a target sends nothing.
  list.queue.press({ ...rowOf('B'), target: undefined }, { isRepeat: false });
  expect(list.sent).toEqual(['A']);
  list.queue.press({ ...rowOf('B'), target: 'B, marked just now' }, { isRepeat: false });
  expect(list.sent).toEqual(['A', 'B, marked just now']);
});

it('goes on for a held key only from row to row, and stops with it', async () => {
  const list = startList();
  list.press();
  // Twenty repeats lead just one row further: B goes out after A, but C stays after B.
  list.press(20, true);
  await list.respond('A');
  await list.respond('B');
  expect(list.sent).toEqual(['A', 'B']);

  list.pressOnTicked('CD');
  list.press(1, true);
  expect(list.sent).toEqual(['A', 'B', 'CD']);
});

it('passes no press on whose row has left in another way', async () => {
  const list = startList();
  // The three presses stand for A, B and C. B is gone by the time A is deleted, so its press is
  // used up and does not reach D.
  list.press(3);
  list.remove('B');
  await list.respond('A');
  await list.respond('C');
  expect(list.sent).toEqual(['A', 'C']);
});
