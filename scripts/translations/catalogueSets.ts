import { existsSync, globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CorvaneLocalSupportedLangs } from 'corvane-utils';
import type { Catalogue } from './compareCatalogue.ts';

const root = join(import.meta.dirname, '../..');

export const supportedLanguages = CorvaneLocalSupportedLangs;

export const translatedLanguages = supportedLanguages
  .map(({ key }) => key)
  .filter((key) => key !== 'en');

/** Each place that has texts: the English files, and the folder with one file for each language. */
const catalogueSets = [
  { english: 'corvane-web/src/translations/en/*.json', folder: 'corvane-web/src/translations' },
  { english: 'src/translations/en.json', folder: 'src/translations' },
  {
    english: 'packages/vespora-viewer/src/i18n/texts/en_US.json',
    folder: 'packages/vespora-viewer/src/i18n/texts',
  },
  {
    english: 'packages/webmail-ravelin/src/i18n/texts/en_US.json',
    folder: 'packages/webmail-ravelin/src/i18n/texts',
  },
];

const readJson = (path: string) => JSON.parse(readFileSync(join(root, path), 'utf8'));

/** The catalogues of a language, each beside the English one. */
export function readCatalogues(
  language: string,
): { path: string; english: Catalogue; translated: Catalogue }[] {
  return catalogueSets.map(({ english, folder }) => {
    const path = `${folder}/${language}.json`;
    return {
      path,
      english: Object.assign({}, ...globSync(english, { cwd: root }).sort().map(readJson)),
      translated: existsSync(join(root, path)) ? readJson(path) : {},
    };
  });
}

/** Keys whose texts a language shares with English, such as "OK" or a city's name. */
export function readSameAsEnglish(language: string): ReadonlySet<string> {
  const read = (name: string): string[] => {
    const path = `scripts/translations/sameAsEnglish/${name}.json`;
    return existsSync(join(root, path)) ? readJson(path) : [];
  };
  return new Set([...read('all'), ...read(language)]);
}
