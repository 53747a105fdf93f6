import { compare, validate } from 'compare-versions';
import type {
  ServerVersionAbilityConfig,
  ServerVersionRange,
} from './serverVersionAbilityConfig.ts';

/** Whether a version lies in a range, both ends included. Throws for a text that is no version. */
export function compareVersionRange(version: string, [minimum, maximum]: ServerVersionRange) {
  return compare(version, minimum, '>=') && (!maximum || compare(version, maximum, '<='));
}

/** Whether a server version has an ability; nothing for an ability that the table lacks. */
export function checkServerAbilityIsAvaliable({
  version,
  ability,
  serverVersionAbilityConfig,
}: {
  version: string;
  ability: string;
  serverVersionAbilityConfig: ServerVersionAbilityConfig;
}): boolean | undefined {
  const range = Object.hasOwn(serverVersionAbilityConfig, ability)
    ? serverVersionAbilityConfig[ability]
    : undefined;
  return range && compareVersionRange(version, range);
}

/** The same check for one server, whose version has to be a valid one. */
export function createCheckServerAbilityFunction(server: {
  version: string;
  serverVersionAbilityConfig: ServerVersionAbilityConfig;
}): (ability: string) => boolean | undefined {
  return (ability) => checkServerAbilityIsAvaliable({ ...server, ability });
}

/** Every ability of the table with whether the server has it; a server without version has none. */
export function calculateServerAbilityValues<Config extends ServerVersionAbilityConfig>({
  version,
  serverVersionAbilityConfig,
}: {
  version?: string;
  serverVersionAbilityConfig: Config;
}): Record<keyof Config, boolean> {
  const hasAbility = (range: ServerVersionRange) =>
    version !== undefined && validate(version) && compareVersionRange(version, range);
  return Object.fromEntries(
    Object.entries(serverVersionAbilityConfig).map(([name, range]) => [name, hasAbility(range)]),
  ) as Record<keyof Config, boolean>;
}
