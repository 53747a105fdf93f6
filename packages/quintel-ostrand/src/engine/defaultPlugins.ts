import { createNodeStateMachinePlugin } from './nodeStateMachinePlugin.ts';
import type { Plugin, PluginCommand, Table } from './Plugin.ts';
import { createCommandsPlugin, createQueriesPlugin } from './pluginFactories.ts';

/** What every controller can do, and does when no plug-in decides otherwise. */
export const libraryPlugin: Plugin = {
  onApplyOperation: (operation, controller) => controller.privateApplyOperation(operation),
  mapOperation: (operation) => operation,
};

/** The end of every hook chain. */
export function getDefaultPlugins(
  plugins: readonly Plugin[],
  commands: Table<PluginCommand>,
): Plugin[] {
  return [
    ...[...plugins, libraryPlugin].flatMap(({ queries }) =>
      queries ? [createQueriesPlugin(queries)] : [],
    ),
    createCommandsPlugin(commands),
    createNodeStateMachinePlugin(),
    libraryPlugin,
  ];
}
