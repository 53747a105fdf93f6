export * from './GlobalStyle.tsx';
export * from './moduleLayout/columnWidths.ts';
export * from './moduleLayout/ModuleLayout.tsx';
export type { NavigationCollapseDrag } from './moduleLayout/resolveNavigationDragWidth.ts';
export * from './moduleLayout/StandaloneModuleLayout.tsx';
export * from './moduleLayout/useLayoutColumnWidthSetting.ts';
export type { TabIconType } from './tabTitle/tabTitleIcons.ts';
export * from './tabTitle/useTabTitle.tsx';
export * from './useBoundingClientRect.ts';
