import { useMemo } from 'react';
import { useFeatureSet, useIsGroupEnable } from '#web/hooks/index.ts';
import { calendarTabConfig } from '#web/modules/calendar/index.ts';
import { driveTabConfig } from '#web/modules/drive/index.ts';
import { groupTabConfig } from '#web/modules/groups/index.ts';
import { openMailTab } from '#web/modules/mail/index.ts';
import { peopleTabConfig } from '#web/modules/people/index.ts';
import type { TabHandle } from '#web/service/tabs/index.ts';

export type ModuleEntry = { openTab: () => Pick<TabHandle, 'focus'> };
export type ModuleMap = Readonly<Record<string, ModuleEntry>>;

const pinnableModules: ModuleMap = {
  calendar: { openTab: () => calendarTabConfig.openTab() },
  people: { openTab: () => peopleTabConfig.openTab({ initialState: { navType: 'directory' } }) },
  group: { openTab: () => groupTabConfig.openTab() },
  drive: { openTab: () => driveTabConfig.openTab({ initialState: { driveType: 'NetDisk' } }) },
};

/** The modules of the module menu, in its order. */
export const baseModuleMap: ModuleMap = {
  mail: { openTab: openMailTab },
  ...pinnableModules,
};

/** Opens the tab of a pinnable module without focusing it. */
export function openPinnedTab(moduleType: string): void {
  if (Object.hasOwn(pinnableModules, moduleType)) pinnableModules[moduleType]?.openTab();
}

/** Leaves out the modules that the account may not use. */
export function useAvailableModuleMap(modules: ModuleMap): ModuleMap {
  const isGroupEnabled = useIsGroupEnable();
  const { disableDrive } = useFeatureSet();
  return useMemo(() => {
    const available = { ...modules };
    if (isGroupEnabled === false) delete available.group;
    if (disableDrive) delete available.drive;
    return available;
  }, [modules, isGroupEnabled, disableDrive]);
}
