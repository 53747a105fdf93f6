import { measureDriveUpload } from './otherSdk/driveUpload.ts';
import type { Figure } from './support/figure.ts';

export const name = 'Core SDK: people, calendar, drive and settings';

export async function run(): Promise<Figure[]> {
  return [...(await measureDriveUpload())];
}
