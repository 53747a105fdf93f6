/*
 * Searches the main process's sources for keys given to `t`, adds those of two error tables, and
 * expects an English text for each.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { LoginErrorI18nKeys, olymInitErrorI18nKeys } from '#common/pageParams/index.ts';
import { fullLanguageResource } from './translation.ts';

it('has an English text for every key that the main process uses', () => {
  const main = join(import.meta.dirname, '..');
  const sources = globSync('**/*.ts', { cwd: main, exclude: ['**/*.test.ts'] });
  // Only single-quoted literals are found; a computed key goes unnoticed.
  const used = sources.flatMap((file) =>
    [...readFileSync(join(main, file), 'utf8').matchAll(/\bt\(\s*'([^']+)'/g)].map(
      ([, key]) => key,
    ),
  );
  // A pattern that matches nothing would otherwise let the test pass.
  expect(used.length).toBeGreaterThan(10);
  const ofErrors = { ...LoginErrorI18nKeys, ...olymInitErrorI18nKeys };
  // i18next stores plural forms under suffixed keys.
  const missing = [...used, ...Object.values(ofErrors)].filter(
    (key) => ![`${key}`, `${key}_other`].some((name) => fullLanguageResource.en?.[name]),
  );
  expect(missing).toEqual([]);
});
