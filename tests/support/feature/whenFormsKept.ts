import type { CoreSdkInstance } from 'corvane-core-sdk';
import { expect } from 'vitest';
import { unwrap } from '../common/unwrap.ts';

/** Waits until the backups on this computer have exactly these forms. */
export async function whenFormsKept(
  { deps }: Pick<CoreSdkInstance, 'deps'>,
  expected: object[],
): Promise<void> {
  const storage = await deps.getFormBackupStorage();
  await expect
    .poll(async () => {
      // A list leaves out what is encrypted.
      const ids = unwrap(await storage.list()).map(({ id }) => id);
      const forms = await Promise.all(ids.map((id) => storage.get(id)));
      return forms.map((read) => JSON.parse(unwrap(read).form));
    })
    .toMatchObject(expected);
}
