import { KitThemeProvider } from 'corvane-component';
import { tokens } from 'corvane-design-tokens';
import type { ReactNode } from 'react';
import { render } from 'vitest-browser-react';
import { initMessageCatalogues } from '#web/service/i18n/index.ts';
import { en } from '#web/translations/en/index.ts';
import { CorVaneGlobalStyle } from '../CorVaneGlobalStyle.ts';

initMessageCatalogues({ language: 'en', resources: { en: { translation: en } } });

/** Renders components as a page would: in the light theme and in English. */
export const renderInKit = (content: ReactNode) =>
  render(content, {
    wrapper: ({ children }) => (
      <KitThemeProvider tokens={tokens}>
        <CorVaneGlobalStyle />
        {children}
      </KitThemeProvider>
    ),
  });
