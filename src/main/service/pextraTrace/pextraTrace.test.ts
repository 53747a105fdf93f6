/*
 * Runs the transport against a real file in a temporary folder, with fake timers in place of the
 * waiting, and checks what the trace client hands to a transport. Each test steers the service's
 * answers through `respond`, and `sent` gathers only the records of accepted requests.
 */
import { existsSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Fields } from 'pextra-trace';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTraceTransport, type Delivery } from './createTraceTransport.ts';
import { getPextraTrace } from './getPextraTrace.ts';

let folder: string;
let file: string;
let sent: Fields[];
let respond: (records: Fields[]) => Delivery;

// Vitest calls the returned function after each test, which removes the folder.
beforeEach(() => {
  vi.useFakeTimers();
  folder = mkdtempSync(join(tmpdir(), 'traces-'));
  file = join(folder, 'unsent');
  sent = [];
  respond = () => 'sent';
  return () => rmSync(folder, { recursive: true });
});
afterEach(() => {
  vi.useRealTimers();
});

const start = () =>
  createTraceTransport({
    file,
    async post(body) {
      const { records } = JSON.parse(body);
      const delivery = respond(records);
      if (delivery === 'sent') sent.push(...records);
      return delivery;
    },
  });
const numbers = () => sent.map(({ p1 }) => p1);

// Of 701 records, 500 are kept. The 201 oldest that are not errors go, so 201 to 699 and the crash
// remain.
it('sends everything once the service accepts it again, in few requests', async () => {
  const post = vi.fn<typeof respond>(() => 'failed');
  respond = post;
  const transport = start();
  for (let p1 = 0; p1 < 700; p1 += 1) transport.add({ type: 'api', p1 });
  transport.add({ type: 'error', p1: 'crash' });
  // The attempts come after 2, 7, 17, 37, 77, 157, 317 and 637 seconds, then every 600 seconds: 12
  // within the hour.
  await vi.advanceTimersByTimeAsync(60 * 60_000);
  // It waits longer each time.
  expect(post.mock.calls.length).toBeLessThan(20);
  respond = () => 'sent';
  // No wait is longer than ten minutes, so one more attempt is sure to fall into this time.
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(sent).toHaveLength(500);
  expect(numbers().slice(-2)).toEqual([699, 'crash']);
  expect(new Set(sent.map(({ log_id }) => log_id)).size).toBe(500);
  expect(existsSync(file)).toBe(false);
});

// A BigInt makes `JSON.stringify` throw, so that record is left out of the request and dropped
// with its batch. The refusals caused by 3 make the transport send single records until 3 is
// refused alone.
it('drops what the service refuses or cannot be written, and nothing else', async () => {
  respond = (records) => (records.some(({ p1 }) => p1 === 3) ? 'refused' : 'sent');
  const transport = start();
  for (const p1 of [1, 2, 3, 2n ** 70n, 4]) transport.add({ type: 'api', p1 });
  await vi.advanceTimersByTimeAsync(3000);
  expect(numbers()).toEqual([1, 2, 4]);
});

it('reports errors after a restart if the process ended first, and other records after a quit', async () => {
  start().add({ type: 'error', p1: 'exception' });
  expect(statSync(file).mode & 0o777).toBe(0o600);
  // Acts as the end of the process: the first transport never gets to send, and only its file is
  // left.
  vi.clearAllTimers();
  const next = start();
  await vi.advanceTimersByTimeAsync(3000);
  expect(numbers()).toEqual(['exception']);
  expect(existsSync(file)).toBe(false);

  next.add({ type: 'api', p1: 'last' });
  next.dispose();
  // After `dispose` nothing is scheduled, so this record lasts only because `add` writes the file
  // again.
  next.add({ type: 'custom', p1: 'running time' });
  writeFileSync(file, '\n{"half', { flag: 'a' });
  start();
  await vi.advanceTimersByTimeAsync(3000);
  expect(numbers()).toEqual(['exception', 'last', 'running time']);
});

it('reports errors and requests without names, texts and URL queries', () => {
  const records: Fields[] = [];
  const transport = { add: (record: Fields) => void records.push(record), dispose: vi.fn() };
  const trace = getPextraTrace({ version: '1.2.3', transport });
  const reason = 'url: https://a.example/p?code=Lisbon, error: ERR_FAILED';
  trace.logError({ code: 'A', reason });
  trace.logApi({ api: 'requestClient/X', success: false, msg: 'Folder "Lisbon" not found' });
  trace.updateUserId('ann@a.example');
  // Twelve values meet ten dimensions: c10 gets the tenth character, "0", and the last two are
  // dropped.
  trace.logCustom({ point: 'P', extra: Array.from('123456789012') });
  expect(records).toMatchObject([
    { type: 'error', p6: 'A', message: 'url: https://a.example/p, error: ERR_FAILED' },
    { type: 'api', p1: 'requestClient/X', p2: false, msg: 'Folder' },
    { type: 'custom', p1: 'P', c1: '1', c10: '0', uid: 'ann@a.example', version: '1.2.3' },
  ]);
  expect(records[2]).not.toHaveProperty('c11');
});
