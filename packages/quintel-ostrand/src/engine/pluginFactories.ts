import type { ReactNode } from 'react';
import type {
  EngineController,
  Plugin,
  PluginCommand,
  PluginQuery,
  RenderNodeProps,
  Table,
} from './Plugin.ts';

/** Without inherited entries: a name such as "toString" finds nothing. */
const copyTable = <Entry>(table: Table<Entry>): Record<string, Entry> =>
  Object.assign(Object.create(null), table);

/** Runs commands by name. */
export function createCommandsPlugin(commands: Table<PluginCommand> = {}): Plugin {
  const table = copyTable(commands);
  return {
    key: 'ostrand:onCommand',
    models: [],
    onCommand: ({ type, args }, controller, next) => {
      const command = table[type];
      return command ? command(controller, ...args) : next();
    },
  };
}

/** Answers queries by name. A query that returns nothing leaves the answer to others. */
export function createQueriesPlugin(queries: Table<PluginQuery> = {}): Plugin {
  const table = copyTable(queries);
  return {
    key: 'ostrand:onQuery',
    models: [],
    onQuery: ({ type, args }, controller, next) => {
      const result = table[type]?.(controller, ...args);
      return result === undefined ? next() : result;
    },
  };
}

export type RenderNode = (
  props: RenderNodeProps,
  controller: EngineController,
  next: (props?: RenderNodeProps) => ReactNode,
) => ReactNode;

/** Renders nodes by their type. A renderer may pass other properties on to the next one. */
export function createRenderNodePlugin(renderers: Table<readonly RenderNode[]> = {}): Plugin {
  const table = copyTable(renderers);
  return {
    key: 'ostrand:render-node',
    models: [],
    renderNode: (props, controller, next) => {
      const { node } = props;
      const list = node && 'type' in node ? table[node.type] : undefined;
      if (!list) return next();
      const renderFrom = (index: number, current: RenderNodeProps): ReactNode =>
        list[index]?.(current, controller, (changed = current) => renderFrom(index + 1, changed)) ??
        null;
      return renderFrom(0, props);
    },
  };
}
