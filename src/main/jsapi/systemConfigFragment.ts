/*
 * Gives pages one system setting to read and another to write, both kept in the system storage.
 * Neither handler passes a failed result on to the page.
 */
import { BridgeFragment } from 'desktop-bridge';
import type { SystemConfigContract } from '#common/bridge/systemConfig.ts';
import { getLogger } from '../monitor/logger.ts';
import { SystemConfigKey, type SystemStorage } from '../service/storage/index.ts';

const logger = getLogger('main.jsapi.systemConfig');

/** Exposes the few system settings that pages may use. */
export function createSystemConfigFragment(
  systemStorage: SystemStorage,
): BridgeFragment<SystemConfigContract> {
  return new BridgeFragment('systemConfig', {
    getLastestLoginUser() {
      // A failed read and a missing or empty value all give an empty string, so the page cannot
      // tell them apart.
      const stored = systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser);
      return (stored.isOk() && stored.value) || '';
    },
    cacheMultiAccountEnabled(_event, enabled) {
      const stored = systemStorage.setSystemConfig(SystemConfigKey.EnableMultiAccountV2, enabled);
      // The write returns its failure as a result, which would go unnoticed without this check.
      if (stored.isErr()) logger.error(`cache multi-account switch failed: ${stored.value.code}`);
    },
  });
}
