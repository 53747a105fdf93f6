// The editor's own index as a lazy entry would also load whatever it names, used or not.
export { preloadEditor } from '#web/modules/editor/index.ts';
