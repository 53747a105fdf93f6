/*
 * Checks which LANGUAGE value the browser gets from a remembered language and the system's, with a
 * temporary folder standing for the data folder.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { findBrowserLanguage, writeBrowserLanguage } from './browserLanguage.ts';

it('starts the browser in the language of the application', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'browser-language-'));
  const environment = { LANG: 'en_GB.UTF-8' };
  const find = (language: string) => {
    writeBrowserLanguage(folder, language);
    return findBrowserLanguage(folder, environment).LANGUAGE;
  };
  expect(findBrowserLanguage(folder, environment)).toEqual({});
  // No system tag starts with "fr-FR", so the remembered language itself leads and the system's
  // follows.
  expect(find('fr_FR')).toBe('fr_FR:en_GB');
  // The British date formats stay.
  expect(find('en')).toBe('en_GB');
  await rm(folder, { recursive: true });
});
