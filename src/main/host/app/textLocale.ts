import { execFile } from 'node:child_process';
import { findSystemLanguages } from './systemLanguages.ts';

/**
 * The variables that let other programs read and write any text. Without a UTF-8 locale, or with one
 * that isn't installed, Chromium ignores chosen files with other names than ASCII and saves downloads
 * as "download", and dialog programs refuse every text that isn't English.
 */
export async function findTextLocale(environment: NodeJS.ProcessEnv): Promise<NodeJS.ProcessEnv> {
  const isUsable = await new Promise<boolean>((resolve) => {
    execFile('locale', ['charmap'], { env: environment }, (error, charset, warnings) => {
      // Without this program, nothing is known about the locale.
      resolve(error !== null || (charset.trim() === 'UTF-8' && warnings === ''));
    });
  });
  if (isUsable) return {};
  const languages = findSystemLanguages(environment).map((tag) => tag.replaceAll('-', '_'));
  return { LC_ALL: 'C.UTF-8', LANGUAGE: languages.join(':') };
}
