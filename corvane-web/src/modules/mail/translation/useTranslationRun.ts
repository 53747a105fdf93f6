/*
 * Turns a translation request into a value that goes from loading to a result or an error, by one
 * of two routes. The legacy route waits for one whole body; the other streams segments to a
 * writer, which the view supplies with the rendered root element. Both report through one callback
 * that stores each value with its request.
 */
import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import { useEffect, useEffectEvent, useState } from 'react';
import { useAppLanguage, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useBodySourceOptions } from '../body/index.ts';
import { createSegmentWriter } from './createSegmentWriter.ts';
import { startStreamingRun } from './startStreamingRun.ts';
import { createMailTranslateStreamClient } from './stream/createMailTranslateStreamClient.ts';
import { useStartSubjectTranslation } from './subjectTranslation.tsx';
import { getTranslationCache } from './translationCache.ts';
import type { TranslationRequest, TranslationValue } from './translationTypes.ts';

/**
 * One shared object, so repeated renders before the first value return the same reference.
 */
const starting: TranslationValue = { isLoading: true, translatedSegmentCount: 0 };

/** Translates while there is a request; a new request object starts a new run. */
export function useTranslationRun(request: TranslationRequest | undefined, isLegacy: boolean) {
  const sdk = useCoreSDK();
  const { translator } = useFeatureSet();
  const language = useAppLanguage().current.language.key;
  const sourceOptions = useBodySourceOptions();
  const startSubjectRun = useStartSubjectTranslation();
  // Created once per component, because the streaming run and the rendered view must work with the
  // same writer.
  const [writer] = useState(createSegmentWriter);
  const [latest, setLatest] = useState<{ request: TranslationRequest; value: TranslationValue }>();

  // As an effect event it reads the current language, SDK and source of subject runs, so a change
  // in these does not restart a run under way.
  const start = useEffectEvent((started: TranslationRequest, translatesAtOnce: boolean) => {
    const onValue = (value: TranslationValue) => setLatest({ request: started, value });
    if (!translatesAtOnce) {
      return startStreamingRun(started, {
        openStream: createMailTranslateStreamClient({
          apiOrigin: sdk.accountEndpoint.apiOrigin,
          accessTokenManager: sdk.accessTokenManager,
          getAcceptLanguage: async () => convertToRFC5646LanguageFormat(language),
        }),
        cache: getTranslationCache(sdk),
        subjectRun: startSubjectRun?.(),
        writeSegments: writer.setTranslations,
        onValue,
      });
    }
    // The call itself is not aborted; a result that arrives after cleanup is only ignored.
    let isCurrent = true;
    void translator?.translate(started).then((result) => {
      if (!isCurrent) return;
      onValue(
        result.isOk()
          ? { isLoading: false, translatedSegmentCount: 1, translatedBody: result.value }
          : { isLoading: false, translatedSegmentCount: 0, error: result.value },
      );
    });
    return () => {
      isCurrent = false;
    };
  });

  // What `start` returns becomes the effect's cleanup, so the old run is ended before the next one
  // begins. Without a request nothing starts.
  useEffect(() => request && start(request, isLegacy), [request, isLegacy]);

  return {
    // Compared while rendering, so another mail's translation never shows, not even for a frame.
    value: request && (latest?.request === request ? latest.value : starting),
    onTranslationRendered: (root: Element) => writer.setRoot(root, sourceOptions),
  };
}
