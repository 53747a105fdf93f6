/*
 * Gathers the department, picker, drive and contact figures one after another, so that no two of
 * them compete for the processor.
 */
import { measureContactList } from './people/contactList.ts';
import { measureDriveList } from './people/driveList.ts';
import { measureDepartmentConversion, measurePicker } from './people/picker.ts';
import type { Figure } from './support/figure.ts';

export const name = 'People, groups and the net drive';

export async function run(): Promise<Figure[]> {
  return [
    measureDepartmentConversion(),
    ...(await measurePicker()),
    ...(await measureDriveList()),
    ...(await measureContactList()),
  ];
}
