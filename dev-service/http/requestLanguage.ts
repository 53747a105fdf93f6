import { AsyncLocalStorage } from 'node:async_hooks';

const languages = new AsyncLocalStorage<string>();

/** Handles a request in the first language that it accepts. */
export function inLanguageOf<Result>(
  headers: Partial<Record<string, string | string[]>>,
  handle: () => Result,
): Result {
  const [language = ''] = `${headers['accept-language'] ?? ''}`.split(/[,;]/, 1);
  return languages.run(/^[a-z]{2}/i.test(language) ? language : 'en', handle);
}

/** The language of the request that is being handled, such as "pt-BR". */
export const getRequestLanguage = (): string => languages.getStore() ?? 'en';

export const isInEnglish = (): boolean => getRequestLanguage().startsWith('en');
