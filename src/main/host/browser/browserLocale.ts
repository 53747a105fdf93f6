import { execFile } from 'node:child_process';
import { findSystemLanguages } from '../app/systemLanguages.ts';

/**
 * The variables that let Chromium read and write any file name. Without a UTF-8 locale, or with one
 * that isn't installed, it ignores chosen files with other names than ASCII, and saves downloads as
 * "download".
 */
export async function findBrowserLocale(
  environment: NodeJS.ProcessEnv,
): Promise<NodeJS.ProcessEnv> {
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
