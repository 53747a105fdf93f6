import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { listSpellCheckLanguages, prepareSpellCheck } from './spellCheck.ts';

it.each([
  ['en-US', 'en-US'],
  ['en', 'en-US'],
  ['en-CA', 'en-US'],
  ['en-GB', 'en-GB'],
  ['en-AU', 'en-GB'],
  ['qa-BE', 'qa-NL'],
  ['qb-NO', undefined],
])('checks %s with the dictionary of %s', (language, expected) => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'corvane-spelling-'));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const ownFolder = join(dataFolder, 'own');
  mkdirSync(ownFolder);
  for (const name of ['en-US', 'en-GB', 'qa-NL']) {
    writeFileSync(join(ownFolder, `${name}.license.txt`), 'license');
    writeFileSync(join(ownFolder, `${name}.bdic`), name);
  }
  prepareSpellCheck({ dataFolder, profile: 'Default', languages: [language], ownFolder });
  expect(listSpellCheckLanguages(dataFolder)).toEqual(expected ? [language] : []);
  const read = () => readFileSync(join(dataFolder, `Dictionaries/${language}-10-1.bdic`), 'utf8');
  if (expected) expect(read()).toBe(expected);
});
