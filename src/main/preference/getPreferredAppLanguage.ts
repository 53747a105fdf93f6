import type { LanguageEntry } from 'corvane-utils';

/** What serves a system language that has no texts of its own; the first match counts. */
const fallbackByPrefix: readonly (readonly [prefix: string, key: string])[] = [
  ['en', 'en'],
  ['pt', 'pt_PT'],
  ['zh-Hans', 'zh_CN'],
  ['zh-Hant', 'zh_TW'],
  ['ja', 'ja_JP'],
  ['ko', 'ko_KR'],
  ['es', 'es_419'],
  ['tr', 'tr_TR'],
  ['ms', 'ms_MY'],
  ['id', 'id_ID'],
  ['th', 'th_TH'],
  ['vi', 'vi_VN'],
  ['ru', 'ru_RU'],
  ['fr', 'fr_FR'],
];

/**
 * The locale key to show texts in: the user's choice, else the nearest to the system's languages.
 */
export function getPreferredAppLanguage(options: {
  supportedLanguage: readonly LanguageEntry[];
  /** Language tags, the preferred one first. */
  preferredSystemLanguages: readonly string[];
  storedLanguage?: string | undefined;
}): string {
  const keys = options.supportedLanguage.map(({ key }) => key);
  const { storedLanguage } = options;
  if (storedLanguage !== undefined && keys.includes(storedLanguage)) return storedLanguage;
  const candidates = options.preferredSystemLanguages.flatMap((tag) => {
    const fallback = fallbackByPrefix.find(([prefix]) => tag.startsWith(prefix));
    return fallback ? [tag, fallback[1]] : [tag];
  });
  const nearest = candidates.map((tag) => tag.replace('-', '_')).find((tag) => keys.includes(tag));
  return nearest ?? keys[0] ?? 'en';
}
