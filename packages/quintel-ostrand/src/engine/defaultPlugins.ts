import { Commands } from '../model/index.ts';
import { createNodeStateMachinePlugin } from './nodeStateMachinePlugin.ts';
import type { Plugin, PluginCommand, Table } from './Plugin.ts';
import { createCommandsPlugin, createQueriesPlugin } from './pluginFactories.ts';

/** Applies each operation as it is. */
export const operationHooks = {
  onApplyOperation: (operation, controller) => controller.privateApplyOperation(operation),
  mapOperation: (operation) => operation,
} satisfies Plugin;

/**
 * The end of every hook chain: what the plug-ins' tables answer, and what happens when no plug-in
 * decides otherwise. Their commands take the place of the library's.
 */
export function getDefaultPlugins(
  plugins: readonly Plugin[],
  commands: Table<PluginCommand>,
): Plugin[] {
  const hasEntries = (table: object) => Object.keys(table).length > 0;
  return [
    ...plugins.flatMap(({ queries }) =>
      queries && hasEntries(queries) ? [createQueriesPlugin(queries)] : [],
    ),
    ...plugins.flatMap(({ schema }) => schema ?? []),
    createCommandsPlugin({ ...Commands, ...commands }),
    createNodeStateMachinePlugin(),
    ...plugins.flatMap(({ fallback }) => fallback ?? []),
    operationHooks,
  ];
}
