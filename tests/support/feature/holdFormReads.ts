import type { CoreSdkInstance } from 'corvane-core-sdk';
import { vi } from 'vitest';

/**
 * Delays what reads the backups of forms, as a slow disk does. Resolves to a function that lets the reads go
 * on.
 */
export async function holdFormReads({ deps }: Pick<CoreSdkInstance, 'deps'>): Promise<() => void> {
  const storage = await deps.getFormBackupStorage();
  const { get } = storage;
  const { promise, resolve } = Promise.withResolvers<void>();
  vi.spyOn(storage, 'get').mockImplementation(async (id) => {
    const item = await get(id);
    await promise;
    return item;
  });
  return resolve;
}
