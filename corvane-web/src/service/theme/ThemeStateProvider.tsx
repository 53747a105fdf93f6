/*
 * Chooses the theme in effect and hands it to the component kit and, through a context, to the
 * hooks below. The choice combines a preview, the account's saved setting and the theme remembered
 * in local storage, and is then resolved for light or dark mode. Saved themes are written back to
 * local storage, which makes them the starting point of the next page load.
 */
import { KitThemeProvider, useObservable } from 'corvane-component';
import { observable } from 'corvane-utils';
import { observeMatchMedia } from 'corvane-utils/dom';
import { type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { createRequiredContext } from '#web/hooks/host/createRequiredContext.ts';
import { GlobalConfigContext } from '#web/hooks/index.ts';
import { useI18nThemeTokens } from '../i18n/useI18nThemeTokens.ts';
import { resolveTheme, type Theme, type ThemeId, toThemeId } from './themes.ts';

const LastThemeKey = 'webmail-last-theme';

/**
 * Created once per page and shared by all providers. Where the media query can't be observed, the
 * mode stays light.
 */
const darkScheme =
  observeMatchMedia(window, '(prefers-color-scheme: dark)')?.observable ?? observable(false);

const seam = createRequiredContext<{
  theme: Theme;
  previewThemeId: ThemeId | undefined;
  updatePreviewThemeId: (themeId: ThemeId | undefined) => void;
}>('Theme hooks must be used within a ThemeStateProvider');

function readLastThemeId(): ThemeId {
  try {
    // Access to local storage can throw, for example when the browser blocks it. A missing or
    // unknown id already turns into "default".
    return toThemeId(localStorage.getItem(LastThemeKey));
  } catch {
    return 'default';
  }
}

function rememberThemeId(themeId: ThemeId) {
  try {
    localStorage.setItem(LastThemeKey, themeId);
  } catch (error) {
    console.warn('Could not remember the theme', error);
  }
}

/**
 * Applies the account's theme and the system's light or dark mode. Until the account's settings are
 * known, and outside any account, it applies the theme that was used last.
 */
export function ThemeStateProvider({ children }: { children: ReactNode }) {
  const { email, themeV5 } = useContext(GlobalConfigContext).userSetting;
  // An empty email means that the settings aren't there yet. Without this check, `toThemeId` would
  // turn the missing theme into "default" and overwrite the remembered one.
  const savedThemeId = email ? toThemeId(themeV5) : undefined;
  const [lastThemeId] = useState(readLastThemeId);
  const [previewThemeId, updatePreviewThemeId] = useState<ThemeId>();
  const isDarkMode = useObservable(darkScheme);

  useEffect(() => {
    // A preview isn't remembered, since it may never be saved.
    if (savedThemeId) rememberThemeId(savedThemeId);
  }, [savedThemeId]);

  // With "blue" saved, previewing "red" shows red, and setting the preview to undefined returns to
  // blue.
  const themeId = previewThemeId ?? savedThemeId ?? lastThemeId;
  const theme = useMemo(() => resolveTheme(themeId, isDarkMode), [themeId, isDarkMode]);
  // A stable object spares the consumers of the context a render when only the provider's parent
  // has rendered.
  const state = useMemo(
    () => ({ theme, previewThemeId, updatePreviewThemeId }),
    [theme, previewThemeId],
  );
  return (
    <seam.Provider value={state}>
      <KitThemeProvider tokens={useI18nThemeTokens(theme.tokens)}>{children}</KitThemeProvider>
    </seam.Provider>
  );
}

/** The theme in effect: the previewed one while there is a preview. */
export const useCurrentTheme = (): Theme => seam.useValue().theme;

export const useThemeId = () => ({ themeId: useCurrentTheme().themeId });

export const useThemeLogo = () => ({ themeLogoURL: useCurrentTheme().themeLogoURL });

export function usePreviewThemeId() {
  const { previewThemeId, updatePreviewThemeId } = seam.useValue();
  return { previewThemeId, updatePreviewThemeId };
}
