import { access, constants } from 'node:fs/promises';
import { getLogger } from '../../monitor/logger.ts';
import { executeFile } from '../../utils/fileOperations/index.ts';

const logger = getLogger('main.service.userData');

/**
 * Lets the owner write to their data again: a folder that comes from a backup or a read-only disk may
 * forbid it. Where that is impossible, the host tells the user.
 */
export async function restoreWriteAccess(root: string): Promise<void> {
  try {
    await access(root, constants.R_OK | constants.W_OK | constants.X_OK);
  } catch {
    await executeFile('chmod', ['-R', 'u+rwX', root], process.env).catch((exception) =>
      logger.warn('the data folder stays read-only', exception),
    );
  }
}
