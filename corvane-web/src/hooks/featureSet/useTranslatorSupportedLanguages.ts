import { err, GlobalErrCode } from 'corvane-err-utils';
import { useCallback } from 'react';
import { useAsyncResult } from '../resources/useAsyncResult.ts';
import type { TranslatorLanguage } from './createTranslator.ts';
import { useFeatureSet } from './FeatureSetProvider.tsx';

const noTranslator = () =>
  err({
    code: GlobalErrCode.TRANSLATOR_SUPPORTED_LANGUAGES_NO_TRANSLATOR_API,
    reason: 'No translator API found in featureSet.',
  });

/** `result` is undefined while a fetch runs. */
export function useTranslatorSupportedLanguages() {
  const { translator } = useFeatureSet();
  const { result, reload } = useAsyncResult<readonly TranslatorLanguage[]>(
    useCallback(async () => translator?.supportedLanguages() ?? noTranslator(), [translator]),
  );
  return { result, refetch: reload };
}
