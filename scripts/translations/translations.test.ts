import { expect, it } from 'vitest';
import { readCatalogues, readSameAsEnglish, translatedLanguages } from './catalogueSets.ts';
import { compareCatalogue } from './compareCatalogue.ts';

it.each(translatedLanguages)('has every text in %s', (language) => {
  const sameAsEnglish = readSameAsEnglish(language);
  const problems = readCatalogues(language).flatMap(({ path, english, translated }) =>
    compareCatalogue(english, translated, { language, sameAsEnglish }).map(
      (problem) => `${path}: ${problem}`,
    ),
  );
  expect(problems).toEqual([]);
});

it.each([
  ['a missing text', {}, 'greeting: missing'],
  ['a lost value', { greeting: 'Bonjour' }, 'greeting: has “” where'],
  ['an untranslated text', { greeting: 'Hello {{name}}' }, 'greeting: still English'],
  ['a mark that can break', { greeting: 'Bonjour {{name}} !' }, 'greeting: has an ordinary blank'],
  ['an unknown key', { greeting: 'Bonjour {{name}}', other: 'x' }, 'other: unknown'],
])('reports %s', (_, translated, problem) => {
  const english = { greeting: 'Hello {{name}}' };
  const options = { language: 'fr_FR', sameAsEnglish: new Set<string>() };
  expect(compareCatalogue(english, translated, options)).toEqual([
    expect.stringContaining(problem),
  ]);
});

it('asks for the plural forms of the language, with the number where a form needs it', () => {
  const english = { mails_one: 'This mail', mails_other: '{{count}} mails' };
  const compare = (language: string, translated: Record<string, string>) =>
    compareCatalogue(english, translated, { language, sameAsEnglish: new Set() });
  expect(compare('ja_JP', { mails_other: '{{count}} 通' })).toEqual([]);
  const russian = { mails_few: '{{count}} письма', mails_many: '{{count}} писем' };
  expect(
    compare('ru_RU', { ...russian, mails_one: 'Это письмо', mails_other: '{{count}} письма' }),
  ).toEqual([expect.stringContaining('mails_one: has “”')]);
});
