/*
 * Checks buildMailExportTaskParams on its own: one table for the cutoff it computes, read back
 * through getTaskEndTimeDisplay, and one for the input it refuses.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { buildMailExportTaskParams, type ExportFormValues } from './buildMailExportTaskParams.ts';
import { getTaskEndTimeDisplay, type TimeUnit } from './exportTimeRange.ts';

afterEach(() => vi.unstubAllEnvs());

const olderThan = (amount: number, unit: TimeUnit = 'day') =>
  ({ timeRange: { type: 'olderThan', amount, unit } }) as const;
const noDirectory = { destination: { type: 'directory', directory: ' ' } } as const;

/**
 * Starts from valid values, so a case names only what it changes.
 */
function build(changes: Partial<ExportFormValues>, now = '2024-01-15T10:00') {
  const values: ExportFormValues = {
    taskName: 'Archive',
    source: { type: 'account' },
    destination: { type: 'directory', directory: '/home' },
    timeRange: { type: 'all' },
    ...changes,
  };
  return buildMailExportTaskParams({ values, now: new Date(now).getTime() });
}

// The cutoff is the midnight after the target day: a month before 31 March 2024 is 29 February,
// which gives 1 March. With all mail the end is now plus 1 ms, so 23:59:59.999 lands on the next
// midnight and shows as a date.
it.each([
  ['2024-03-31T15:20', olderThan(1, 'month'), { date: '2024-03-01' }],
  ['2023-03-31T15:20', olderThan(1, 'month'), { date: '2023-03-01' }],
  ['2024-02-29T08:00', olderThan(1, 'year'), { date: '2023-03-01' }],
  ['2024-01-15T10:00', olderThan(2, 'week'), { date: '2024-01-02' }],
  // Cairo skipped the midnight that began 26 April.
  ['2024-04-27T10:00', olderThan(1), { date: '2024-04-27' }],
  ['2024-01-15T10:15:30.250', {}, { dateTime: '2024-01-15 10:15:30' }],
  ['2024-01-15T23:59:59.999', {}, { date: '2024-01-16' }],
])('at %s, ends the range %j', (now, changes, display) => {
  // Must precede build(), which parses the time without an offset and so reads it in this zone.
  vi.stubEnv('TZ', 'Africa/Cairo');
  expect(build(changes, now).applyOnOk(getTaskEndTimeDisplay).value).toMatchObject(display);
});

it.each([
  [{ taskName: ' ', ...noDirectory }, 'task name is required'],
  [noDirectory, 'storage directory is required'],
  [olderThan(0), 'time amount must be a positive integer'],
  [olderThan(1.5), 'time amount must be a positive integer'],
  [olderThan(100, 'year'), 'cutoff time is invalid'],
])('refuses %j', (changes, reason) => {
  expect(build(changes).value).toMatchObject({ reason: `mail-export ${reason}` });
});
