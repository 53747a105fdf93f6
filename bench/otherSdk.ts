/*
 * Runs the calendar figures first, then awaits the drive upload, and lists the results in that
 * order.
 */
import { measureCalendarMonth } from './otherSdk/calendarMonth.ts';
import { measureDriveUpload } from './otherSdk/driveUpload.ts';
import type { Figure } from './support/figure.ts';

export const name = 'Core SDK: people, calendar, drive and settings';

export async function run(): Promise<Figure[]> {
  return [...measureCalendarMonth(), ...(await measureDriveUpload())];
}
