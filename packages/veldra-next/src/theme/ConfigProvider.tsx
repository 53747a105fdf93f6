import { createContext, type ReactNode, useLayoutEffect, useMemo } from 'react';
import {
  ClassicThemeDarkGlobalStyle,
  ClassicThemeLightGlobalStyle,
  ModernThemeDarkGlobalStyle,
  ModernThemeLightGlobalStyle,
  PopAnimationGlobalStyle,
} from './globalStyles.ts';

export interface ConfigValue {
  /** "classic", or any other text for the modern look. */
  theme: string;
  /** "light", or any other text for the dark mode. */
  mode: string;
  /** The language of the kit's own texts. */
  locale: string;
}

const defaults: ConfigValue = { theme: 'classic', mode: 'light', locale: 'zh-CN' };

export const ConfigContext = createContext<ConfigValue>(defaults);

/** The values of the provider that was rendered last, for code outside the component tree. */
export const globalConfig: ConfigValue = { ...defaults };

const globalStyles = {
  classic: { light: ClassicThemeLightGlobalStyle, dark: ClassicThemeDarkGlobalStyle },
  modern: { light: ModernThemeLightGlobalStyle, dark: ModernThemeDarkGlobalStyle },
};

/** The look and the mode are the page's: a page has one provider at a time, or several alike. */
export function ConfigProvider({
  value = {},
  children,
}: {
  value?: Partial<ConfigValue>;
  children?: ReactNode;
}) {
  const { theme = defaults.theme, mode = defaults.mode, locale = defaults.locale } = value;
  const config = useMemo(() => ({ theme, mode, locale }), [theme, mode, locale]);
  useLayoutEffect(() => {
    Object.assign(globalConfig, config);
  }, [config]);
  const look = globalStyles[theme === 'classic' ? 'classic' : 'modern'];
  const ThemeGlobalStyle = look[mode === 'light' ? 'light' : 'dark'];
  return (
    <ConfigContext value={config}>
      <ThemeGlobalStyle />
      <PopAnimationGlobalStyle />
      {children}
    </ConfigContext>
  );
}
