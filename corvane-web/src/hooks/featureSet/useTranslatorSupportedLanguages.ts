import { usePromiseResource } from 'corvane-component';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { useEffect } from 'react';
import type { TranslatorLanguage } from './FeatureSet.ts';
import { useFeatureSet } from './FeatureSetProvider.tsx';

const noTranslator = () =>
  err({
    code: GlobalErrCode.TRANSLATOR_SUPPORTED_LANGUAGES_NO_TRANSLATOR_API,
    reason: 'No translator API found in featureSet.',
  });

/** `result` is undefined while a fetch runs. */
export function useTranslatorSupportedLanguages() {
  const { translator } = useFeatureSet();
  const { resource, connectPromise, reconnect } =
    usePromiseResource<EitherResult<readonly TranslatorLanguage[]>>();
  useEffect(
    () => connectPromise(async () => translator?.supportedLanguages() ?? noTranslator()),
    [connectPromise, translator],
  );
  return { result: resource?.data, refetch: reconnect };
}
