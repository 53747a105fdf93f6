import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { findSystemLanguages } from '../app/systemLanguages.ts';

const pathIn = (dataFolder: string) => join(dataFolder, 'Language');

/**
 * Remembers the language of the application, such as "fr_FR", for the browser's own print dialog: the
 * browser learns its language only when it starts.
 */
export function writeBrowserLanguage(dataFolder: string, language: string): void {
  if (readLanguage(dataFolder) !== language) writeFileSync(pathIn(dataFolder), language);
}

/** The variable that tells the browser its language; without one of its own, it has the system's. */
export function findBrowserLanguage(
  dataFolder: string,
  environment: NodeJS.ProcessEnv,
): NodeJS.ProcessEnv {
  const language = readLanguage(dataFolder);
  if (!language) return {};
  // "en" stays what it is here, such as "en-GB".
  const languages = findSystemLanguages(environment);
  const local = languages.find((tag) => tag.startsWith(language.replace('_', '-'))) ?? language;
  const wanted = [...new Set([local, ...languages])];
  return { LANGUAGE: wanted.map((tag) => tag.replaceAll('-', '_')).join(':') };
}

function readLanguage(dataFolder: string): string | undefined {
  try {
    return readFileSync(pathIn(dataFolder), 'utf8');
  } catch {
    // The application has not started here before.
    return undefined;
  }
}
