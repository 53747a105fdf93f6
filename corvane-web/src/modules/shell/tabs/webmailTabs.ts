import { auditTabs } from '#web/modules/audit/index.ts';
import { calendarTabs } from '#web/modules/calendar/index.ts';
import { composeTabs } from '#web/modules/compose/index.ts';
import { driveTabs } from '#web/modules/drive/index.ts';
import { groupTabs } from '#web/modules/groups/index.ts';
import { mailTabs } from '#web/modules/mail/index.ts';
import { mailMergeTab } from '#web/modules/merge/index.ts';
import { peopleTabs } from '#web/modules/people/index.ts';
import { searchTab } from '#web/modules/search/index.ts';
import { settingsTabs } from '#web/modules/settings/index.ts';
import type { TabDefinition } from '#web/service/tabs/index.ts';
import { previewTab } from '../preview/previewTab.ts';

/** Every kind of tab that the main window can show. */
const webmailTabs: readonly TabDefinition[] = [
  ...mailTabs,
  searchTab,
  ...auditTabs,
  ...composeTabs,
  mailMergeTab,
  ...calendarTabs,
  ...peopleTabs,
  ...groupTabs,
  ...driveTabs,
  ...settingsTabs,
  previewTab,
];

export const webmailTabConfigs = webmailTabs.map(({ config }) => config);

export function getTabDefinition(moduleType: string): TabDefinition {
  const definition = webmailTabs.find(({ config }) => config.moduleType === moduleType);
  if (!definition) throw new Error(`No tab definition for the module type "${moduleType}".`);
  return definition;
}
