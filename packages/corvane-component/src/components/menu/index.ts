export type { ContextMenuOptions } from './ContextMenu.tsx';
export {
  CorVaneInputDropdown,
  type CorVaneInputDropdownProps,
} from './CorVaneInputDropdown.tsx';
export { CorVaneInputMenu } from './CorVaneInputMenu.tsx';
export { CorVaneInputMenuPanel } from './CorVaneInputMenuPanel.tsx';
export { CorVaneMenu, type CorVaneMenuProps } from './CorVaneMenu.ts';
export { InputMenuContext, type InputMenuControl, useInputMenu } from './inputMenuContext.ts';
export * from './menuEntries.tsx';
export * from './openContextMenu.tsx';
