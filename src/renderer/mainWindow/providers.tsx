/*
 * Nests the React context providers of the main window in two layers. DesktopProviders needs just
 * the runtime and an API host, while PrimaryAccountProviders puts the SDK, global config, PST
 * mailboxes and renderer preference around that same layer and takes the host from the account's
 * endpoint. The nesting order matters, because a component can read only the contexts set above
 * it. OtherAccountScope isn't rendered here but handed down as a component through
 * AccountScopeContext.
 */
import type { ReactNode } from 'react';
import {
  AccountScopeContext,
  AccountsProvider,
  AppContextProvider,
  type CoreSDK,
  CoreSDKProvider,
  GlobalConfigProvider,
  LocalStateProvider,
  type RendererPreference,
  RendererPreferenceProvider,
  useAccountAppApi,
  useAccountEndpoint,
  useCoreSDK,
  useRendererPreferenceSettingsConnection,
} from '#web/hooks/index.ts';
import { GlobalStyle, type GlobalStyleProps } from '#web/layout/index.ts';
import { ThemeStateProvider, useCurrentTheme } from '#web/service/theme/index.ts';
import { AiConsentProvider } from './AiConsentProvider.tsx';
import { DesktopAccountManagement } from './accounts/DesktopAccountManagement.tsx';
import type { MainWindowRuntime } from './createMainWindowRuntime.ts';
import { DesktopFeatureSetProvider } from './DesktopFeatureSetProvider.tsx';
import { PstMailboxesContext } from './pst/createPstMailboxes.ts';
import { DesktopUserAgentProvider } from './userAgent/DesktopUserAgentProvider.tsx';

type ProviderProps = { runtime: MainWindowRuntime; children: ReactNode };

/** What every view of the main window can rely on, even while no account is ready. */
export function DesktopProviders({
  runtime,
  apiHost,
  children,
}: ProviderProps & { apiHost: string }) {
  return (
    <ThemeStateProvider>
      <ThemedGlobalStyle addtionalFontFamilies={runtime.params.features.addtionalFontFamilies} />
      <LocalStateProvider api={runtime.localState}>
        <AccountsProvider value={runtime.accounts}>
          <DesktopUserAgentProvider apiHost={apiHost} windowToasts={runtime.windowToasts}>
            <DesktopAccountManagement runtime={runtime}>{children}</DesktopAccountManagement>
          </DesktopUserAgentProvider>
        </AccountsProvider>
      </LocalStateProvider>
    </ThemeStateProvider>
  );
}

/**
 * `useCurrentTheme` is called here, inside ThemeStateProvider, because DesktopProviders renders
 * that provider and so stands above it. The image follows the spread, so the theme's image wins
 * over one in the props.
 */
function ThemedGlobalStyle(props: GlobalStyleProps) {
  return <GlobalStyle {...props} rootBgImageSrc={useCurrentTheme().rootBgImageSrc} />;
}

/** Makes the primary account the default account of everything below. */
export function PrimaryAccountProviders({
  sdk,
  ...props
}: ProviderProps & { sdk: CoreSDK; preference: RendererPreference }) {
  // The key changes with the account, so React unmounts the whole subtree on a switch and no
  // component state passes from one account to the next.
  return (
    <CoreSDKProvider key={sdk.accountId} coreSDK={sdk}>
      <GlobalConfigProvider>
        <PstMailboxesContext value={props.runtime.pstMailboxes}>
          <AccountScopedDesktopProviders {...props} />
        </PstMailboxesContext>
      </GlobalConfigProvider>
    </CoreSDKProvider>
  );
}

/**
 * Separate from PrimaryAccountProviders because a component can't read a context that it provides
 * itself; the account hooks here have to run below CoreSDKProvider.
 */
function AccountScopedDesktopProviders({
  runtime,
  preference,
  children,
}: ProviderProps & { preference: RendererPreference }) {
  const { apiOrigin } = useAccountEndpoint();
  useRendererPreferenceSettingsConnection(preference);
  return (
    <RendererPreferenceProvider value={preference.snapshot}>
      <DesktopFeatureSetProvider>
        <AccountScopeContext value={OtherAccountScope}>
          <DesktopProviders runtime={runtime} apiHost={apiOrigin}>
            <AiConsentProvider>{children}</AiConsentProvider>
          </DesktopProviders>
        </AccountScopeContext>
      </DesktopFeatureSetProvider>
    </RendererPreferenceProvider>
  );
}

/** What `WithAccountContext` installs, so that a view of another account also acts on that one. */
function OtherAccountScope({ children }: { children: ReactNode }) {
  // While there is no `api`, the children render without an AppContextProvider of this scope. Once
  // it appears, the element at that position changes its type, so React mounts the children anew.
  const api = useAccountAppApi(useCoreSDK().accountId);
  return (
    <GlobalConfigProvider>
      <DesktopFeatureSetProvider>
        <AiConsentProvider>
          {api ? <AppContextProvider api={api}>{children}</AppContextProvider> : children}
        </AiConsentProvider>
      </DesktopFeatureSetProvider>
    </GlobalConfigProvider>
  );
}
