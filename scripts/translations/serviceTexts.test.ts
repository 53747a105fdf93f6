import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import exampleMails from '../../dev-service/assistant/exampleMails.json' with { type: 'json' };
import sampleTexts from '../../dev-service/sample/sampleTexts.json' with { type: 'json' };
import serviceTexts from '../../dev-service/texts/serviceTexts.json' with { type: 'json' };
import { readCatalogues, translatedLanguages } from './catalogueSets.ts';

const valuesIn = (text: string) => (text.match(/\{\d\}/g) ?? []).sort();

it.each([
  ['sample', sampleTexts],
  ['service', serviceTexts],
])('has every text of the %s in every language', (_, textsByLanguage) => {
  const english = Object.keys(textsByLanguage.fr);
  for (const texts of Object.values<Record<string, string>>(textsByLanguage)) {
    expect(Object.keys(texts)).toEqual(english);
    expect(Object.values(texts).map(valuesIn)).toEqual(english.map(valuesIn));
    expect(Object.values(texts)).not.toContain('');
  }
});

it('translates the texts as the service has them', () => {
  const cwd = join(import.meta.dirname, '../../dev-service');
  const code = globSync('**/*.ts', { cwd })
    .map((path) => readFileSync(join(cwd, path), 'utf8'))
    .join();
  const isUsed = (text: string) => code.includes(text.replaceAll('\n', '\\n'));
  expect(Object.keys(serviceTexts.fr).filter((text) => !isUsed(text))).toEqual([]);
});

it.each(translatedLanguages)('writes what the client suggests in %s', (language) => {
  const texts = Object.assign({}, ...readCatalogues(language).map(({ translated }) => translated));
  const suggestions = Object.keys(texts).filter((key) => key.startsWith('ai.example.'));
  expect(suggestions).toHaveLength(3);
  for (const key of suggestions) expect(exampleMails).toHaveProperty([texts[key]]);
});
