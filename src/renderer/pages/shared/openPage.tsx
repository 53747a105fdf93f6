import { KitThemeProvider, useObservable } from 'corvane-component';
import { darkModeBaseTokens } from 'corvane-design-tokens';
import { restoreFrozenBodies } from 'corvane-utils/dom';
import type { ReactNode } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import { customConfiguration } from '#common/customConfig/index.ts';
import { type PageParams, withPageLanguage } from '#common/pageParams/index.ts';
import { startPage } from '#web/entry/index.ts';
import { norvo } from '../../norvo.ts';
import { darkScheme } from './darkScheme.ts';

const { themeTokens } = customConfiguration.features;
const darkThemeTokens = { ...themeTokens, ...darkModeBaseTokens };

/** Follows the system's light or dark theme. */
function SystemTheme({ children }: { children: ReactNode }) {
  const isDark = useObservable(darkScheme);
  return (
    <KitThemeProvider tokens={isDark ? darkThemeTokens : themeTokens}>{children}</KitThemeProvider>
  );
}

/** Renders one of the application's pages with what the main process has told it in its URL. */
export function openPage<Params extends PageParams>({
  isParams,
  hasOwnTheme = false,
  render,
}: {
  isParams: (value: unknown) => value is Params;
  /** The page installs a theme itself, in place of the system's. */
  hasOwnTheme?: boolean;
  render: (params: Params) => ReactNode;
}): void {
  const container = document.getElementById('root');
  if (!container) throw new Error('The page has no element to render in');
  restoreFrozenBodies();
  const { syncExternalLanguage } = startPage({
    container,
    url: location.href,
    isParams,
    changeAppLanguage: (language) => callBridge(norvo.preference.changeLanguage(language)),
    render: (params) =>
      hasOwnTheme ? render(params) : <SystemTheme>{render(params)}</SystemTheme>,
  });
  norvo.preference.on('languageChanged', (_event, language) => {
    // After a crash, the page opens again by its URL.
    history.replaceState(history.state, '', withPageLanguage(location.href, language));
    void syncExternalLanguage(language);
  });
}
