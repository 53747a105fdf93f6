export * from './buildAliasSenders.ts';
export * from './checkNameLength.ts';
export type { FolderSortType } from './folderOperations.ts';
export * from './NavigationReactiveModel.ts';
export { RootLevelParentFolderId } from './navigationData.ts';
export * from './navigationItems.ts';
export type { NavigationValue } from './navigationValue.ts';
export type { NavItemIdentity } from './shortcuts.ts';
