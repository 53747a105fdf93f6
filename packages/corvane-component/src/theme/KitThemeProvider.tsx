import '@fontsource-variable/inter/wght.css';
import { ConfigProvider } from 'antd';
import { TAILWIND_CSS_VAR_ENTRIES, type TokenSet } from 'corvane-design-tokens';
import { type ReactNode, useMemo } from 'react';
import { createGlobalStyle, ThemeProvider } from 'styled-components';
import { createAntdTheme } from './createAntdTheme.ts';

declare module 'styled-components' {
  export interface DefaultTheme extends TokenSet {}
}

/** Menus take their entries as children, which antd would otherwise warn about on every render. */
const warnOnce = { strict: false };

const PageStyle = createGlobalStyle`
  :root {
    color-scheme: ${({ theme }) => theme.colorScheme};
    scrollbar-color: ${({ theme }) => theme.colorBorderPrimary} transparent;
    ${({ theme }) => TAILWIND_CSS_VAR_ENTRIES.map(([key, name]) => `${name}: ${theme[key]};`).join('')}
  }

  body {
    margin: 0;
    color: ${({ theme }) => theme.colorTextPrimary};
    background: ${({ theme }) => theme.colorBackgroundLayout};
    font: ${({ theme }) => `${theme.fontSizeM}/1.5 ${theme.fontFamily}`};
    -webkit-font-smoothing: antialiased;
  }
`;

/** Applies one token set to a whole page: styled components, antd, CSS variables and the body. */
export function KitThemeProvider({ tokens, children }: { tokens: TokenSet; children: ReactNode }) {
  const antdTheme = useMemo(() => createAntdTheme(tokens), [tokens]);
  return (
    <ThemeProvider theme={tokens}>
      <PageStyle />
      <ConfigProvider theme={antdTheme} warning={warnOnce}>
        {children}
      </ConfigProvider>
    </ThemeProvider>
  );
}
