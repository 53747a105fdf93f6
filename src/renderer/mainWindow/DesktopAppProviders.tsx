import { ContextMenuHost } from 'corvane-component';
import { type ReactNode, useMemo } from 'react';
import {
  CrossAccountAppContextProvider,
  useAccountManagement,
  useCoreSDK,
} from '#web/hooks/index.ts';
import { openSettingTab } from '#web/modules/settings/index.ts';
import { useCreateAppInterface, useRunWithAccountSdk } from '#web/modules/shell/index.ts';
import {
  getDesktopShortcutsKeybinding,
  type ShortcutContext,
  ShortcutsProvider,
} from '#web/service/keyboardShortcuts/index.ts';

/** Provides the keyboard shortcuts and each account's application interface. */
export function DesktopAppProviders({
  shortcutContext,
  children,
}: {
  shortcutContext: ShortcutContext;
  children: ReactNode;
}) {
  const { primaryModifierKey } = shortcutContext;
  const shortcutKeybindings = useMemo(
    () => getDesktopShortcutsKeybinding({ primaryModifierKey }),
    [primaryModifierKey],
  );
  return (
    <ShortcutsProvider value={shortcutContext} keybindings={shortcutKeybindings}>
      <CrossAccountAppContextProvider getApi={useDesktopAppApi()}>
        {children}
        <ContextMenuHost />
      </CrossAccountAppContextProvider>
    </ShortcutsProvider>
  );
}

function useDesktopAppApi() {
  const defaultAccountId = useCoreSDK().accountId;
  const createAppInterface = useCreateAppInterface({
    runWithAccountSdk: useRunWithAccountSdk('mail.account.load.failed'),
    openSetting: openSettingTab,
    logout: useAccountManagement().accountActions.onLogoutAccount,
  });
  return useMemo(() => {
    const defaultApi = createAppInterface(defaultAccountId);
    return (accountId = defaultAccountId) =>
      accountId === defaultAccountId ? defaultApi : createAppInterface(accountId);
  }, [createAppInterface, defaultAccountId]);
}
