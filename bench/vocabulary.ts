/*
 * Times two jobs, reading a pasted list of addresses and formatting instants in a time zone, each
 * at a base size and at eight times that size. The figures pair an absolute time for the base size
 * with the ratio of the two medians, so a cost that grows faster than its input shows up even on a
 * quick machine. Both address texts are built before the clock starts, so building them is not
 * part of any figure.
 */
import { splitMailboxInput } from 'corvane-spec';
import { convertInputToMailBoxDisplayItems, dayjs } from 'corvane-utils';
import { atMost, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Addresses and times';

const addressCount = 5000;
const timeCount = 10_000;

/** Runs a job a few times and returns the median, in milliseconds. */
function medianMs(job: () => void): number {
  // All five runs share one process, so a slow first run shifts a median less than it would shift
  // a mean.
  const times = Array.from({ length: 5 }, () => {
    const start = performance.now();
    job();
    return performance.now() - start;
  });
  return median(times);
}

/** What a user pastes: plain addresses, quoted names and names in other scripts, mixed. */
function pastedAddresses(count: number): string {
  // The forms take turns by index: 0 is plain, 1 is quoted, 2 has a Chinese name, 3 is plain
  // again. The quoted name holds a comma, which must not split the address.
  const forms = [
    (address: string) => address,
    (address: string) => `"Lee, Ann" <${address}>`,
    (address: string) => `李安 <${address}>`,
  ];
  return Array.from({ length: count }, (_, index) =>
    forms[index % forms.length]?.(`person.${index}@firm.example`),
  ).join('; ');
}

function parsePasted(text: string) {
  const items = splitMailboxInput(text).flatMap((item) => convertInputToMailBoxDisplayItems(item));
  // An item without a name ends the benchmark, so no time is reported for input that was misread.
  if (items.some(({ name }) => !name)) throw new Error('An address was not read');
}

function showTimes(count: number) {
  const timeZone = { timeZone: 'Europe/Berlin', utcOffsetMinutes: 60 };
  const start = Date.UTC(2024, 0);
  for (let index = 0; index < count; index += 1) {
    // Steps are one hour (3,600,000 ms), so 10,000 of them cover about 416 days and cross Berlin's
    // clock changes.
    dayjs.safeTz(start + index * 3_600_000, timeZone).format('YYYY-MM-DD HH:mm');
  }
}

export async function run(): Promise<Figure[]> {
  const [few, many] = [pastedAddresses(addressCount), pastedAddresses(addressCount * 8)];
  const parseFewMs = medianMs(() => parsePasted(few));
  const parseManyMs = medianMs(() => parsePasted(many));
  const showFewMs = medianMs(() => showTimes(timeCount));
  const showManyMs = medianMs(() => showTimes(timeCount * 8));
  // A ratio of 8 is linear growth: if 5000 addresses take 40 ms, 40,000 may take 320 ms.
  return [
    {
      figure: `Parse ${addressCount} pasted addresses`,
      value: `${parseFewMs.toFixed(0)} ms`,
      aim: atMost(parseFewMs, 200, 'ms'),
    },
    {
      figure: 'Parse 8 times as many',
      value: `${(parseManyMs / parseFewMs).toFixed(1)} times as long`,
      aim: atMost(parseManyMs / parseFewMs, 8, 'times'),
    },
    {
      figure: `Show ${timeCount} times in the account's zone`,
      value: `${showFewMs.toFixed(0)} ms`,
      aim: atMost(showFewMs, 100, 'ms'),
    },
    {
      figure: 'Show 8 times as many',
      value: `${(showManyMs / showFewMs).toFixed(1)} times as long`,
      aim: atMost(showManyMs / showFewMs, 8, 'times'),
    },
  ];
}
