export { ACTION_CLEAR_MOBILE_MENU, createMobilePlugin } from './createMobilePlugin.tsx';
export * from './dragScroll.ts';
export * from './mobileState.ts';
export * from './outline.ts';
export { SelectionDotAndMenu } from './SelectionDotAndMenu.tsx';
export { SelectionEdge, SelectionWidgets } from './SelectionWidgets.tsx';
