/*
 * Mounts the gallery in the page, in the language named by the query string, or English if none is
 * named. That one value starts both the message catalogues and the provider.
 */
import { ok } from 'corvane-err-utils';
import { CorvaneLocalSupportedLangs } from 'corvane-utils';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { createAppLanguageProvider, initMessageCatalogues } from '#web/service/i18n/index.ts';
import { Gallery } from './Gallery.tsx';

const language = new URLSearchParams(location.search).get('language') ?? 'en';

const { addCatalogue, changeLanguage } = initMessageCatalogues({ language });
const { AppLanguageProvider, syncExternalLanguage } = createAppLanguageProvider({
  language,
  supportedLanguages: CorvaneLocalSupportedLangs,
  addCatalogue,
  changeCatalogueLanguage: changeLanguage,
  // Must not run before createAppLanguageProvider has returned, since syncExternalLanguage gets
  // its value from that same call.
  changeAppLanguage: async (next) => {
    syncExternalLanguage(next);
    return ok();
  },
});

const root = document.getElementById('root');
if (!root) throw new Error('The gallery page has no #root');
createRoot(root).render(
  <StrictMode>
    <AppLanguageProvider>
      <Gallery />
    </AppLanguageProvider>
  </StrictMode>,
);
