export * from './appCommands.ts';
export * from './createShortcutsController.ts';
export * from './keybinding.ts';
export * from './ShortcutsProvider.tsx';
