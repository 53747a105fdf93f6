import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ok } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import { createAppLanguage } from './appLanguage.ts';
import { getPreferredAppLanguage } from './getPreferredAppLanguage.ts';
import { createPreferenceFile } from './preferenceFile.ts';

const supportedLanguage = ['zh_CN', 'en', 'ja_JP', 'zh_TW', 'zh_HK', 'pt_BR', 'pt_PT', 'fr_FR'].map(
  (key) => ({ key, name: key }),
);

it.each([
  [['en-US'], 'ja_JP', 'ja_JP'],
  [['en-GB'], 'EN', 'en'],
  [['zh-Hans-CN'], undefined, 'zh_CN'],
  [['zh-HK'], undefined, 'zh_HK'],
  [['pt-BR'], undefined, 'pt_BR'],
  [['pt-AO'], undefined, 'pt_PT'],
  [['de-DE', 'fr-FR'], undefined, 'fr_FR'],
  [['de-DE'], undefined, 'zh_CN'],
])('system languages %j with the stored choice %s return %s', (preferred, storedLanguage, key) => {
  const preferredSystemLanguages = preferred;
  expect(
    getPreferredAppLanguage({ supportedLanguage, preferredSystemLanguages, storedLanguage }),
  ).toBe(key);
});

it('keeps preferences over starts; a damaged file counts as none', async () => {
  const dir = await mkdtemp(join(tmpdir(), 'preference-'));
  const path = join(dir, 'preference.json');
  const file = createPreferenceFile(path);
  expect(await file.read()).toBeUndefined();
  expect(await file.write({ language: 'en' })).toEqual(ok({ language: 'en' }));
  expect(await readFile(path, 'utf8')).toBe('{\n "language": "en"\n}');
  expect(await file.read()).toEqual({ language: 'en' });
  await writeFile(path, '{"language"');
  expect(await file.read()).toBeUndefined();
  await rm(dir, { recursive: true });
  expect((await file.write({ language: 'en' })).value).toMatchObject({
    code: 'DESKTOP_SETTING_WRITE_FAILED',
  });
});

it('changes the language at once and for later starts, or not at all', async () => {
  const dir = await mkdtemp(join(tmpdir(), 'preference-'));
  const file = createPreferenceFile(join(dir, 'preference.json'));
  const appLanguage = await createAppLanguage(file, ['en-GB']);
  const { t, getPageParams } = appLanguage;
  expect(getPageParams().language).toBe('en');
  expect((await appLanguage.changeLanguage('fr_FR')).isOk()).toBe(true);
  expect(getPageParams().language).toBe('fr_FR');
  expect(t('misctext.cancel')).toBe('Annuler');
  expect((await createAppLanguage(file, ['en-GB'])).getPageParams().language).toBe('fr_FR');
  await rm(dir, { recursive: true });
  expect((await appLanguage.changeLanguage('ja_JP')).isErr()).toBe(true);
  expect(getPageParams().language).toBe('fr_FR');
});
