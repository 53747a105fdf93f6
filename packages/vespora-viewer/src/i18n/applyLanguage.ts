import { setDateLocale } from '../time/kitDate.ts';
import { changeLanguage, getLanguageKey, initI18n, isI18nInitialized } from './kitI18n.ts';
import { Language } from './language.ts';
import { languageDetector } from './pageLanguage.ts';
import { texts } from './texts/index.ts';

/**
 * Switches the viewer's texts and dates; without a code, to the page's language. A language that
 * has no texts gets English ones, but keeps its own dates.
 */
export function applyLanguage(languageCode?: string): void {
  const detected = languageCode ? undefined : languageDetector();
  const code = detected === undefined ? languageCode : Language[detected];
  if (!isI18nInitialized()) initI18n(code, texts);
  else if (code) changeLanguage(code);
  setDateLocale(code ?? getLanguageKey(), getLanguageKey());
}
