/*
 * Takes one department through writing, reading, listing and removal in a real IndexedDB, then
 * checks that a failed write both rejects and leaves a log entry.
 */
import { expect, test } from 'vitest';
import { LogCollector } from '../log/LogCollector.ts';
import { DEPARTMENT_TABLE_NAME, departmentStore } from './departmentStore.ts';

test('keeps departments, and logs what fails', async () => {
  const department = { name: 'Finance', members: 12 };
  await departmentStore.setItem(DEPARTMENT_TABLE_NAME, 'finance', department);
  expect(await departmentStore.getItem(DEPARTMENT_TABLE_NAME, 'finance')).toEqual(department);
  expect(await departmentStore.getAll(DEPARTMENT_TABLE_NAME)).toEqual([department]);
  await departmentStore.removeItem(DEPARTMENT_TABLE_NAME, 'finance');
  expect(await departmentStore.getAll(DEPARTMENT_TABLE_NAME)).toEqual([]);

  // Empties the log first, so that the entry read below comes from the failing write.
  while (LogCollector.shiftLog());
  // Structured cloning refuses functions, so `put` throws before anything is stored.
  const withFunction = departmentStore.setItem(DEPARTMENT_TABLE_NAME, 'x', () => undefined);
  await expect(withFunction).rejects.toThrow('could not be cloned');
  expect(LogCollector.shiftLog()).toMatchObject({
    key: '[INDEXEDDB][SET_DATA_FAIL]',
    level: 'error',
  });
});
