import { calculateServerAbilityValues, ServerVersionAbilityConfig } from 'corvane-utils';
import type { SystemEnvReactiveModel } from './seededModels.ts';

/** What the account's server version supports. */
export type ServerAbility = Readonly<Record<keyof typeof ServerVersionAbilityConfig, boolean>>;

/** The getter returns the same record until the server's version changes. */
export function createServerAbilityGetter(
  getSystemEnvRM: () => SystemEnvReactiveModel,
): () => ServerAbility {
  let cached: { version: string | undefined; ability: ServerAbility } | undefined;
  return () => {
    const version = getSystemEnvRM().value.env.serviceVersion;
    if (!cached || cached.version !== version) {
      const ability = calculateServerAbilityValues({
        version,
        serverVersionAbilityConfig: ServerVersionAbilityConfig,
      });
      cached = { version, ability };
    }
    return cached.ability;
  };
}
