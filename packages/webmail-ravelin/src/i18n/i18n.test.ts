/*
 * Checks message lookup, the choice of a language by its tag, and both ways of filling in
 * placeholders.
 */
import { expect, test } from 'vitest';
import { formatByArr, formatByMap } from './format.ts';
import { createI18next, getMessage } from './ravelinI18next.ts';

test('fills in arguments, and returns the key of a missing text', () => {
  expect(getMessage('editor.table.col.row', 0, 3)).toBe('0 × 3');
  expect(getMessage('editor.table.col.row')).toBe('{0} × {1}');
  // Missing values and NaN become empty, while the 0 above is kept.
  expect(getMessage('editor.table.col.row', undefined, Number.NaN)).toBe(' × ');
  expect(getMessage('no.such.key', 1)).toBe('no.such.key');
  expect(getMessage('')).toBe('');
});

test('finds a language by each of its tags', async () => {
  const translations = createI18next({
    en_US: { 'a.b': 'English' },
    es_419: { 'a.b': 'Spanish \\{0\\}' },
    pt_BR: { 'a.b': 'Brazilian' },
    pt_PT: { 'a.b': 'Portuguese' },
  });
  const cases = {
    'es-LA': 'Spanish {0}',
    es_LA: 'Spanish {0}',
    pt: 'Portuguese',
    'pt-BR': 'Brazilian',
    zh_CN: 'English',
  };
  for (const [tag, text] of Object.entries(cases)) {
    // Chinese has no texts here, so `zh_CN` falls back to English.
    await translations.changeLanguage(tag);
    expect(translations.t('a.b'), tag).toBe(text);
  }
});

test('formats by position and by name', () => {
  expect(formatByArr('{1}-{0}-{2}', ['<a>', 0], true)).toBe('0-&lt;a&gt;-');
  expect(formatByArr(undefined, [])).toBe('');
  // By name, 0 is dropped, unlike by position, and a hyphen keeps `{a-b}` from being a
  // placeholder.
  expect(formatByMap('{name} {zero} {a-b}', { name: 'Ada', zero: 0 })).toBe('Ada  {a-b}');
});
