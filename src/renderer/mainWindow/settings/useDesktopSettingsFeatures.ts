import { useMemo, useSyncExternalStore } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { FeatureSet, LocalDataServices } from '#web/hooks/index.ts';
import { norvo } from '../../norvo.ts';
import { getDesktopEditorV2Enabled, setDesktopEditorV2Enabled } from './editorPreference.ts';

const localData: LocalDataServices = {
  dataDirectory: {
    getInfo: () => norvo.dataDirectory.getInfo(),
    selectTarget: () => norvo.dataDirectory.selectTarget(),
    confirmMigration: (candidateId) => norvo.dataDirectory.confirmMigration(candidateId),
  },
  mailExport: customConfiguration.features.disableMailExport ? undefined : norvo.mailExport,
  offlineCache: {
    load: (accountId) => callBridge(norvo.offlineCacheSettings.load(accountId)),
    replace: (accountId, settings) =>
      callBridge(norvo.offlineCacheSettings.replace({ accountId, settings })),
  },
};

/** Every account has a feature set of its own, and all of them follow the one editor preference. */
const editorListeners = new Set<() => void>();

function subscribeToEditor(listener: () => void) {
  editorListeners.add(listener);
  return () => void editorListeners.delete(listener);
}

function isEditorV2Enabled() {
  const stored = getDesktopEditorV2Enabled({ storage: localStorage });
  return stored.isErr() || stored.value;
}

/** What the desktop supplies to the settings pages. */
export function useDesktopSettingsFeatures(): Partial<FeatureSet> {
  const enable = useSyncExternalStore(subscribeToEditor, isEditorV2Enabled);
  return useMemo(() => {
    function toggle(enabled: boolean) {
      const saved = setDesktopEditorV2Enabled({ storage: localStorage, enabled });
      for (const listener of editorListeners) listener();
      return saved;
    }
    return {
      localData,
      editorV2: { enable, toggle },
      enableMigrationV1: true,
      enableV2MigrateAPI: true,
      enableMigrateWeChatQrCodeLoginApi: true,
      mailArriveNotificationSetting: true,
      enableTimeZoneChangeReminderSetting: true,
    };
  }, [enable]);
}
