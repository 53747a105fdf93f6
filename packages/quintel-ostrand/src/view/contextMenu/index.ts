export * from './actions.ts';
export * from './contextMenu.ts';
export { createContextMenuPlugin } from './createContextMenuPlugin.ts';
export * from './execCommand.ts';
export * as menuIcons from './icons.tsx';
