import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import { useCallback } from 'react';
import { useAppLanguage } from '#web/hooks/index.ts';

/** Returns what resolves to the language in which the assistant should write. */
export function useGetAcceptLanguage() {
  const language = useAppLanguage().current.language.key;
  return useCallback(async () => convertToRFC5646LanguageFormat(language), [language]);
}
