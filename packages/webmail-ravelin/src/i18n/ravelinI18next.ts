import { createInstance, type i18n } from 'i18next';
import LanguageDetector from 'i18next-browser-languagedetector';
import { extend } from '../class/extend.ts';
import { detectorRegistry } from './detectors.ts';
import { formatByArr } from './format.ts';
import { type Locale, type LocaleTexts, languageTags } from './languageTags.ts';
import { textImporters, texts } from './texts/index.ts';

const missingText = 'ravelin_undefined_key';

let instance: i18n | undefined;
let requestedLanguage = '';

/** Translations with the given texts. Languages without texts fall back to English. */
export function createI18next(localeTexts: LocaleTexts): i18n {
  const detector = new LanguageDetector();
  for (const added of detectorRegistry.getDetectors()) detector.addDetector(added);
  const created = createInstance().use(detector);
  void created.init({
    resources: buildResources(localeTexts),
    fallbackLng: 'en',
    // Dots are part of a key.
    keySeparator: ';',
    nsSeparator: false,
    initAsync: false,
    interpolation: { escapeValue: false },
    detection: extend(detectorRegistry.getOptions(), {
      order: ['querystring', 'navigator', 'cookie'],
      caches: [],
    }),
  });
  return created;
}

/** The kit's own translations, created on first use. `changeLanguage` on it changes its texts. */
export function getRavelinI18next(): i18n {
  instance ??= createI18next(texts);
  return instance;
}

/** Loads a language's texts and shows them. Call it before the kit renders in that language. */
export async function loadLanguage(language: string): Promise<void> {
  requestedLanguage = language;
  const i18next = getRavelinI18next();
  if (isTranslated(language)) {
    const { default: translation } = await textImporters[language]();
    for (const [tag, resource] of Object.entries(buildResources({ [language]: translation }))) {
      i18next.addResourceBundle(tag, 'translation', resource.translation);
    }
  }
  // Another language may have been requested while this one was loading.
  if (language === requestedLanguage) await i18next.changeLanguage(language);
}

const isTranslated = (language: string): language is keyof typeof textImporters =>
  Object.hasOwn(textImporters, language);

/** The text of a key with `{0}`, `{1}`, … filled in; the key itself if it has no text. */
export function getMessage(key?: string | null, ...values: unknown[]): string {
  if (!key) return '';
  const text = getRavelinI18next().t(key, { defaultValue: missingText });
  if (text === missingText) return key;
  return values.length > 0 ? formatByArr(text, values.map(emptyIfMissing)) : text;
}

export const ravelinI18next = { getMessage, getRavelinI18next, createI18next, loadLanguage };

function emptyIfMissing(value: unknown): unknown {
  return value === null || value === undefined || Number.isNaN(value) ? '' : value;
}

function buildResources(localeTexts: LocaleTexts) {
  const resources: Record<string, { translation: Record<string, string> }> = {};
  for (const [locale, tags] of Object.entries(languageTags)) {
    const translation = localeTexts[locale as Locale];
    if (!translation) continue;
    const cleaned = Object.fromEntries(
      Object.entries(translation).map(([key, text]) => [key, text.replace(/\\([{}])/g, '$1')]),
    );
    for (const tag of tags) resources[tag] = { translation: cleaned };
  }
  return resources;
}
