import { calculateServerAbilityValues, ServerVersionAbilityConfig } from 'corvane-utils';
import type { RuntimeStartupData } from '#common/bridge/globalData.ts';

export function getPrintMailConfig({
  globalData,
}: {
  globalData: Pick<RuntimeStartupData, 'environment'>;
}) {
  const { serviceVersion } = globalData.environment;
  const ability = calculateServerAbilityValues({
    version: typeof serviceVersion === 'string' ? serviceVersion : undefined,
    serverVersionAbilityConfig: ServerVersionAbilityConfig,
  });
  return { needRequestDisplayNameFromContacts: ability.getDisplayInfoByEmailAPI };
}
