/*
 * Runs the crash reporter on real files in a temporary folder, with the platform passed in, so
 * that each system's behaviour can be checked on any machine. The macOS test follows one dump from
 * the capture folder to the preserved copy and on to feedback, at its limits and just beyond them.
 * The other cases count how often local capture starts.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import {
  getPreservedCrashDumpPath,
  MAX_FEEDBACK_CRASH_DUMP_AGE_MS,
  readPreservedCrashDump,
} from './crashDumps.ts';
import { createCrashReporter } from './createCrashReporter.ts';

const userDataPath = mkdtempSync(join(tmpdir(), 'dumps-'));
afterAll(() => rmSync(userDataPath, { recursive: true }));

function createReporter(platform: string) {
  const capture = { dumpsPath: join(userDataPath, 'host'), start: vi.fn() };
  const addon = { initCrashReporter: vi.fn() };
  const settings = { platform, userDataPath, version: '1.0.0', appkey: '12345678' };
  return {
    capture,
    addon,
    ...createCrashReporter({ ...settings, capture, loadAddon: () => addon }),
  };
}

it('preserves the newest dump on macOS, and offers it while it is recent and small', async () => {
  const { capture, addon, initCrashReporter } = createReporter('darwin');
  const crashedAt = Date.parse('2024-05-01T08:30:00Z');
  mkdirSync(join(capture.dumpsPath, 'completed'), { recursive: true });
  // `b.DMP` has to win: its ending counts in capitals too, `a.dmp` is a second older, and `c.txt`
  // is newer but no dump.
  for (const [name, offset] of [
    ['a.dmp', -1000],
    ['b.DMP', 0],
    ['c.txt', 1000],
  ] as const) {
    const path = join(capture.dumpsPath, 'completed', name);
    // The content is the file's own name, which shows later which one was copied.
    writeFileSync(path, name);
    utimesSync(path, new Date(), new Date(crashedAt + offset));
  }
  initCrashReporter('ann@x.example');
  expect(addon.initCrashReporter).toHaveBeenCalledWith({
    common: { version: '1.0.0', userId: 'ann@x.example' },
    mac: { appkey: '12345678' },
  });

  // Both limits still admit the dump: its age is exactly the maximum, and "b.DMP" has exactly 5
  // bytes.
  const atLimits = {
    preservedCrashDumpPath: getPreservedCrashDumpPath(userDataPath),
    nowMs: crashedAt + MAX_FEEDBACK_CRASH_DUMP_AGE_MS,
    maxBytes: 5,
  };
  expect((await readPreservedCrashDump(atLimits)).value).toEqual({
    filename: 'corvane-crash-2024-05-01T08-30-00-000Z.dmp',
    content: Buffer.from('b.DMP'),
  });
  // One millisecond more, one byte less or a missing file each give an empty result, not an error.
  for (const beyond of [
    { nowMs: atLimits.nowMs + 1 },
    { maxBytes: 4 },
    { preservedCrashDumpPath: join(userDataPath, 'none') },
  ]) {
    expect((await readPreservedCrashDump({ ...atLimits, ...beyond })).value).toBeUndefined();
  }
});

it.each([
  ['win32', 1],
  ['linux', 0],
])('starts local capture on %s %i times', (platform, times) => {
  const { capture, addon, initCrashReporter } = createReporter(platform);
  initCrashReporter();
  // The second call must not start the capture again, so Windows still counts one start.
  initCrashReporter();
  expect(capture.start).toHaveBeenCalledTimes(times);
  expect(addon.initCrashReporter).not.toHaveBeenCalled();
});
