export { allPlugins, pluginRegistry } from './plugins.ts';
export * from './types.ts';
