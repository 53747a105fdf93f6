/*
 * Works out which menu entries the current account and host get. Conditions are collected by page
 * id from feature flags and configuration, then `filterMenus` applies them to the whole menu and
 * drops the groups left empty.
 */
import { customConfiguration } from '#common/customConfig/index.ts';
import {
  type SettingsPageId,
  useAccountManagement,
  useEnableMcp,
  useFeatureSet,
  useGrayConfig,
} from '#web/hooks/index.ts';
import { createSettingMenus } from './createSettingMenus.ts';
import { filterMenus } from './menuTree.ts';

/** The conditions of the entries that not every account or host has. */
function useEntryConditions(): Partial<Record<SettingsPageId, unknown>> {
  const features = useFeatureSet();
  const hasMcp = useEnableMcp();
  const { isMultiAccount } = useAccountManagement();
  // Just the string 'false' counts as lacking; an absent flag doesn't. With local data and the
  // flag at 'false', one account hides the offline cache and several accounts still show it.
  const lacksOfflineCache = useGrayConfig().gray_enable_desktop_offline === 'false';
  return {
    translation: features.translator,
    proofreading: features.enableEditorProofreading,
    'mcp-tokens': hasMcp,
    'ai-summary': features.enableAIMailSummaryFromOrg,
    'internet-calendar': !features.disableCalendarEntrance,
    'data-directory': features.localData,
    'offline-cache': features.localData && (isMultiAccount || !lacksOfflineCache),
    'pst-import': features.pstMailboxes?.management,
    'mail-export': features.localData?.mailExport,
    'proxy-access': features.proxyAccessSettings?.enable !== false,
    autoForward: !customConfiguration.features.disableMailAutoForward,
    otherPop: !customConfiguration.features.disableOtherMailBoxSetting,
    'editor-v2': features.editorV2,
    'mail-body-renderer-v2': features.mailBodyRendererV2,
  };
}

export function useShownMenus({ hasIntegratedApps }: { hasIntegratedApps: boolean }) {
  // A key with an undefined value hides its entry, while an id without a key is shown: 'signature'
  // has none and stays.
  const conditions: Record<string, unknown> = {
    ...useEntryConditions(),
    'integrated-apps': hasIntegratedApps,
  };
  return filterMenus(
    createSettingMenus({ popSettingTitleKey: 'setting.mailSettings.popImap' }),
    (menuId) => !(menuId in conditions) || Boolean(conditions[menuId]),
  );
}
