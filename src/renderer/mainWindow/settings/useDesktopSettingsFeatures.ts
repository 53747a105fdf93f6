/*
 * Assembles what the desktop adds to the settings pages: local data services that call the bridge,
 * fixed flags, and two toggles whose choice is kept on the device. Each toggle is built once at
 * module level, so the components that use its hook share one set of listeners. A change is saved
 * first, and then each listener makes React read the stored choice again. The resulting object is
 * memoised and is replaced only when a toggle or the renderer feature changes.
 */
import type { EitherResult } from 'corvane-err-utils';
import { useMemo, useSyncExternalStore } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import { customConfiguration } from '#common/customConfig/index.ts';
import {
  type FeatureSet,
  getGlobalLocalStateApi,
  type LocalDataServices,
  LocalStateKey,
  type UserToggle,
  useFeatures,
} from '#web/hooks/index.ts';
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

/** Every account has a feature set of its own, and all of them follow the device's one choice. */
function createDeviceToggle(
  isEnabled: () => boolean,
  save: (enabled: boolean) => EitherResult<undefined>,
) {
  const listeners = new Set<() => void>();
  function subscribe(listener: () => void) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }
  function toggle(enabled: boolean) {
    const saved = save(enabled);
    // Listeners run even when saving failed. They read the stored choice again, so the page shows
    // what was kept and not what was asked for.
    for (const listener of listeners) listener();
    return saved;
  }
  return function useDeviceToggle(): UserToggle {
    // React compares successive results of isEnabled by identity, so it has to return a primitive.
    // A new object on each call would cause endless rendering.
    const enable = useSyncExternalStore(subscribe, isEnabled);
    // toggle stays the same function for the life of the module, so enable is the only dependency.
    return useMemo(() => ({ enable, toggle }), [enable]);
  };
}

const useEditorV2 = createDeviceToggle(
  () => {
    const stored = getDesktopEditorV2Enabled({ storage: localStorage });
    // A failed read counts as on, just as a missing entry does.
    return stored.isErr() || stored.value;
  },
  (enabled) => setDesktopEditorV2Enabled({ storage: localStorage, enabled }),
);

const localState = getGlobalLocalStateApi();
/**
 * The stored flag has the opposite sense: it says disabled. An entry that is absent or false means
 * on, and toggle(true) stores false.
 */
const useMailBodyRendererV2 = createDeviceToggle(
  () => !localState.get(LocalStateKey.MailBodyRendererV2Disabled),
  (enabled) => localState.set(LocalStateKey.MailBodyRendererV2Disabled, !enabled),
);

/** What the desktop supplies to the settings pages. */
export function useDesktopSettingsFeatures(): Partial<FeatureSet> {
  const editorV2 = useEditorV2();
  // Called even if the choice isn't offered, because hooks must run in the same order on each
  // render. The result is dropped below in that case.
  const mailBodyRendererV2 = useMailBodyRendererV2();
  const hasRendererChoice = useFeatures('mailBodyRendererV2') === 'true';
  return useMemo(
    () => ({
      localData,
      editorV2,
      // The editor choice belongs to this device, so it never waits for the server's configuration.
      editorSelectionResolved: true,
      mailBodyRendererV2: hasRendererChoice ? mailBodyRendererV2 : undefined,
      enableMigrationV1: true,
      enableV2MigrateAPI: true,
      enableMigrateWeChatQrCodeLoginApi: true,
      mailArriveNotificationSetting: true,
      enableTimeZoneChangeReminderSetting: true,
      forceMainTimeZone: customConfiguration.features.forceMainTimeZone,
    }),
    [editorV2, mailBodyRendererV2, hasRendererChoice],
  );
}
