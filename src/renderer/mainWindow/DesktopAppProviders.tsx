import { ContextMenuHost } from 'corvane-component';
import { type ReactNode, useMemo } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import { customConfiguration } from '#common/customConfig/index.ts';
import {
  type AppInterface,
  CrossAccountAppContextProvider,
  useAccountManagement,
  useCoreSDK,
  useShowError,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type PopupWindowApi,
  PopupWindows,
  useCreateAppInterface,
  useOpenSettingWithErrorMessage,
  useRunWithAccountSdk,
  useSharedDialogs,
} from '#web/modules/shell/index.ts';
import {
  getDesktopShortcutsKeybinding,
  type ShortcutContext,
  ShortcutsProvider,
} from '#web/service/keyboardShortcuts/index.ts';
import { lowerCaseFirstLetter } from '#web/utils/index.ts';
import { norvo } from '../norvo.ts';

/** Provides the keyboard shortcuts and each account's application interface. */
export function DesktopAppProviders({
  shortcutContext,
  popupWindowApi,
  children,
}: {
  popupWindowApi: PopupWindowApi;
  shortcutContext: ShortcutContext;
  children: ReactNode;
}) {
  const { primaryModifierKey } = shortcutContext;
  const shortcutKeybindings = useMemo(
    () => getDesktopShortcutsKeybinding({ primaryModifierKey }),
    [primaryModifierKey],
  );
  const { getApi, dialogNodes } = useDesktopAppApi(popupWindowApi);
  return (
    <ShortcutsProvider value={shortcutContext} keybindings={shortcutKeybindings}>
      <CrossAccountAppContextProvider getApi={getApi}>
        {children}
        <PopupWindows api={popupWindowApi} />
        {dialogNodes}
        <ContextMenuHost />
      </CrossAccountAppContextProvider>
    </ShortcutsProvider>
  );
}

function useDesktopAppApi(popupWindowApi: PopupWindowApi) {
  const defaultAccountId = useCoreSDK().accountId;
  const runWithAccountSdk = useRunWithAccountSdk('mail.account.load.failed');
  const showError = useShowError();
  const { t } = useTranslation();
  const printFailure = t('misctext.action.failed', {
    actionDesc: lowerCaseFirstLetter(t('misctext.mail.print')),
  });
  const { dialogNodes, ...dialogs } = useSharedDialogs();
  const createAppInterface = useCreateAppInterface({
    runWithAccountSdk,
    popupWindowApi,
    ...dialogs,
    openSetting: useOpenSettingWithErrorMessage().openSettingWithErrorMessage,
    logout: useAccountManagement().accountActions.onLogoutAccount,
  });
  const getApi = useMemo(() => {
    function createApi(accountId: string): AppInterface {
      const api = createAppInterface(accountId);
      if (customConfiguration.features.disablePrintMail) return api;
      const printMail: AppInterface['mail']['printMail'] = ({ openedText, ...mail }) =>
        runWithAccountSdk(accountId, async ({ globalConfigSDK }) => {
          const { timeZone, timeZoneIdV2, priorDisplayNameRcpType } =
            globalConfigSDK.getUserSettingRM().value.userSetting;
          const userSetting = { timeZone, timeZoneIdV2, priorDisplayNameRcpType };
          const opened = await callBridge(
            norvo.printMail.open({ ...mail, accountId, userSetting }, openedText),
          );
          if (opened.isErr()) {
            showError({ ...opened.value, message: printFailure }, 'misctext.operate.fail');
          }
        });
      return { ...api, mail: { ...api.mail, printMail } };
    }
    const defaultApi = createApi(defaultAccountId);
    return (accountId = defaultAccountId) =>
      accountId === defaultAccountId ? defaultApi : createApi(accountId);
  }, [createAppInterface, defaultAccountId, runWithAccountSdk, showError, printFailure]);
  return { getApi, dialogNodes };
}
