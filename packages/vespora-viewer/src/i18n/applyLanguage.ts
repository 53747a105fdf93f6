import { setDateLocale } from '../time/kitDate.ts';
import { changeLanguage, getLanguageKey, initI18n, isI18nInitialized } from './kitI18n.ts';
import { Language } from './language.ts';
import { languageDetector } from './pageLanguage.ts';
import en_US from './texts/en_US.json';
import zh_CN from './texts/zh_CN.json';
import zh_TW from './texts/zh_TW.json';

/**
 * Switches the viewer's texts and dates; without a code, to the page's language. A language that
 * has no texts gets English ones, but keeps its own dates.
 */
export function applyLanguage(languageCode?: string): void {
  const detected = languageCode ? undefined : languageDetector();
  const code = detected === undefined ? languageCode : Language[detected];
  if (!isI18nInitialized()) initI18n(code, { en_US, zh_CN, zh_TW });
  else if (code) changeLanguage(code);
  setDateLocale(code ?? getLanguageKey(), getLanguageKey());
}
