/*
 * Builds a tab's title from an icon type and a text, and hands it to the current tab in an effect
 * that runs again when an input changes.
 */
import { type ReactNode, useEffect } from 'react';
import { type ModuleLayoutMode, useCurrentTab, useFeatureSet } from '#web/hooks/index.ts';
import {
  type TabIconType,
  v1TabTitleIconsMap,
  v2TabTitleIconsFocuedMap,
  v2TabTitleIconsNotFocuedMap,
} from './tabTitleIcons.ts';

function renderIcon(type: TabIconType, mode: ModuleLayoutMode, isFocused: boolean) {
  const isVertical = mode === 'v2-vertical-tabs';
  // Focus changes the icon only with vertical tabs.
  const v2Icons = isVertical && isFocused ? v2TabTitleIconsFocuedMap : v2TabTitleIconsNotFocuedMap;
  const Icon = (mode === 'v1' ? v1TabTitleIconsMap : v2Icons)[type];
  return <Icon size={isVertical ? 18 : 16} />;
}

/** Publishes the title of the current tab while the caller is mounted. Memoise an element `text`. */
export function useTabTitle({ iconType, text }: { iconType?: TabIconType; text: ReactNode }): void {
  const { updateTitle, isFocused } = useCurrentTab();
  const { moduleLayoutMode } = useFeatureSet();
  useEffect(() => {
    updateTitle({ icon: iconType && renderIcon(iconType, moduleLayoutMode, isFocused), text });
    // Runs before each update as well as on unmount, so a changed title is cleared first and then
    // set anew.
    return () => updateTitle(undefined);
  }, [updateTitle, iconType, text, isFocused, moduleLayoutMode]);
}
