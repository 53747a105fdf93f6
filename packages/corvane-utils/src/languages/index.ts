/** A language that the application's texts come in. */
export interface LanguageEntry {
  /** Locale key, "zh_CN" or "es_419". */
  key: string;
  /** The language's own name for itself. */
  name: string;
}

/** The interface languages; the first one serves a user whose languages are not among them. */
export const CorvaneLocalSupportedLangs: readonly [LanguageEntry, ...LanguageEntry[]] = [
  { key: 'en', name: 'English' },
  { key: 'zh_CN', name: '简体中文' },
  { key: 'zh_TW', name: '繁體中文（台灣）' },
  { key: 'zh_HK', name: '繁體中文（香港）' },
  { key: 'pt_PT', name: 'Português (Portugal)' },
  { key: 'pt_BR', name: 'Português (Brasil)' },
  { key: 'ja_JP', name: '日本語' },
  { key: 'vi_VN', name: 'Tiếng Việt' },
  { key: 'fr_FR', name: 'Français' },
  { key: 'ru_RU', name: 'Русский' },
  { key: 'ko_KR', name: '한국어' },
  { key: 'es_419', name: 'Español (Latinoamérica)' },
  { key: 'tr_TR', name: 'Türkçe' },
  { key: 'ms_MY', name: 'Bahasa Melayu' },
  { key: 'id_ID', name: 'Bahasa Indonesia' },
  { key: 'th_TH', name: 'ไทย' },
];

export function isLanguage(code: string): boolean {
  return CorvaneLocalSupportedLangs.some(({ key }) => key === code);
}
