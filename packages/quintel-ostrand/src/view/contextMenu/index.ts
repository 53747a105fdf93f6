export * from './actions.ts';
export * from './contextMenu.ts';
export * from './execCommand.ts';
export * as menuIcons from './icons.tsx';
