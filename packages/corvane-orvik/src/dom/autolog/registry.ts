import type { Fields } from '../../core/values.ts';
import type { AutologInstance, RulePlugin } from './types.ts';

/** The rules run in the order of their plug-ins, the prioritised ones first. */
export function rebuildRuleList(instance: AutologInstance): void {
  const listRules = (name: 'prioritizedRules' | 'rules') =>
    instance.registry.flatMap((plugin) =>
      (plugin[name] ?? []).map((rule) => ({ ...rule, plugin })),
    );
  instance.ruleList = [...listRules('prioritizedRules'), ...listRules('rules')];
}

/** Replaces a plug-in of the same name. */
export function addPlugin(
  instance: AutologInstance,
  plugin: RulePlugin,
  config: Fields = {},
  isLowPriority = false,
): void {
  removePlugin(instance, plugin.name, true);
  const registered = { ...plugin, config: dropEmpty(config) };
  if (isLowPriority) instance.registry.unshift(registered);
  else instance.registry.push(registered);
  rebuildRuleList(instance);
}

/** Removes a plug-in by its name; `true` removes all. */
export function removePlugin(
  instance: AutologInstance,
  name: string | true | undefined,
  isListKept = false,
): void {
  if (!name) return;
  instance.registry = name === true ? [] : instance.registry.filter((one) => one.name !== name);
  if (!isListKept) rebuildRuleList(instance);
}

export const dropEmpty = <T extends object>(record: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== undefined && value !== null),
  ) as Partial<T>;
