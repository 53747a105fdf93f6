export { allPlugins, pluginRegistry } from './plugins.ts';
export { defaultToolbar } from './toolbar/defaultToolbar.ts';
export { parseToolbarConfig } from './toolbar/parseToolbarConfig.ts';
export * from './toolbar/ToolbarManager.ts';
export * from './types.ts';
