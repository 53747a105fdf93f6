import { AsyncLocalStorage } from 'node:async_hooks';

const languages = new AsyncLocalStorage<string | undefined>();

/** Handles a request in the first language that it accepts. */
export function inLanguageOf<Result>(
  headers: Partial<Record<string, string | string[]>>,
  handle: () => Result,
): Result {
  const [language = ''] = `${headers['accept-language'] ?? ''}`.split(/[,;]/, 1);
  return languages.run(/^[a-z]{2}/i.test(language) ? language : undefined, handle);
}

/** The language that the current request names, such as "pt-BR". */
export const findRequestLanguage = (): string | undefined => languages.getStore();

export const getRequestLanguage = (): string => findRequestLanguage() ?? 'en';

export const isInEnglish = (): boolean => getRequestLanguage().startsWith('en');
