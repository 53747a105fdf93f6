import { useAccountManagement, useFeatureSet, useGrayConfig } from '#web/hooks/index.ts';
import { createSettingMenus } from './createSettingMenus.ts';
import { filterMenus } from './menuTree.ts';
import { settingsPages } from './settingsPages.ts';

/** The conditions of the entries that not every account or host has. */
function useEntryConditions(): Record<string, unknown> {
  const features = useFeatureSet();
  const { isMultiAccount } = useAccountManagement();
  const lacksOfflineCache = useGrayConfig().gray_enable_desktop_offline === 'false';
  return {
    translation: features.translator,
    'ai-summary': features.enableAIMailSummaryFromOrg,
    'internet-calendar': !features.disableCalendarEntrance,
    'data-directory': features.localData,
    'offline-cache': features.localData && (isMultiAccount || !lacksOfflineCache),
    'editor-v2': features.editorV2,
    'mail-body-renderer-v2': features.mailBodyRendererV2,
  };
}

export function useShownMenus() {
  const conditions = useEntryConditions();
  return filterMenus(
    createSettingMenus({ popSettingTitleKey: 'setting.mailSettings.popImap' }),
    (menuId) => menuId in settingsPages && (!(menuId in conditions) || Boolean(conditions[menuId])),
  );
}
