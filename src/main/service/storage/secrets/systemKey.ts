import { randomBytes } from 'node:crypto';
import { customConfiguration } from '#common/customConfig/index.ts';
import { getLogger } from '../../../monitor/logger.ts';
import { keyLength } from './keyFile.ts';

const logger = getLogger('main.service.storage');

/** The key that the system's secret store keeps for this application; nothing without a store. */
export async function readSystemKey(): Promise<Buffer | undefined> {
  try {
    // Its binary exists for some platforms only.
    const { AsyncEntry } = await import('@napi-rs/keyring');
    // Without the choice, Linux falls back to a store that forgets everything at a restart.
    const entry = new AsyncEntry(customConfiguration.appId, 'Key of the local data', {
      linux: { store: 'secret-service' },
    });
    const stored = Buffer.from((await entry.getPassword()) ?? '', 'base64');
    if (stored.length === keyLength) return stored;
    const key = randomBytes(keyLength);
    await entry.setPassword(key.toString('base64'));
    return key;
  } catch (exception) {
    const message = exception instanceof Error ? exception.message : String(exception);
    logger.warn(`the system's secret store can't be used, a key file takes its place: ${message}`);
    return undefined;
  }
}
