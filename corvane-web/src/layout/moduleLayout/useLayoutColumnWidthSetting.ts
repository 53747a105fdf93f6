/*
 * Reads and saves the two column widths as user settings, clamped to their ranges in both
 * directions.
 */
import { useCallback } from 'react';
import { useCoreSDK, useUserSetting } from '#web/hooks/index.ts';
import {
  ListWidthRange,
  NavigationWidthRange,
  numberClamp,
  type WidthRange,
} from './columnWidths.ts';

function useStoredWidth(key: 'splitterNavWidth' | 'splitterMailWidth', range: WidthRange) {
  const { globalConfigSDK } = useCoreSDK();
  const stored = useUserSetting(key);
  // `range` is a dependency, so pass a constant: a new array on each render would give a new
  // callback each time.
  const update = useCallback(
    (width: number) => globalConfigSDK.updateUserSetting({ [key]: numberClamp(width, ...range) }),
    [globalConfigSDK, key, range],
  );
  // A stored 0 counts as not chosen, and a stored 100 for the navigation reads as 220.
  return [stored ? numberClamp(stored, ...range) : undefined, update] as const;
}

/** The column widths in the account's settings; undefined until the user has chosen one. */
export function useLayoutColumnWidthSetting() {
  const [navigationWidth, updateNavigationWidth] = useStoredWidth(
    'splitterNavWidth',
    NavigationWidthRange,
  );
  const [listWidth, updateListWidth] = useStoredWidth('splitterMailWidth', ListWidthRange);
  return { navigationWidth, listWidth, updateNavigationWidth, updateListWidth };
}
