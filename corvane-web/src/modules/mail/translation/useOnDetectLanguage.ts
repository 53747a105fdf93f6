/*
 * Runs language detection on a text sample and hands a detected language to the caller's callback,
 * once the user's setting has loaded and permits it.
 */
import { useEffect, useEffectEvent } from 'react';
import { createSettingsV2Hook, useFeatureSet } from '#web/hooks/index.ts';

export const useTranslatorSetting = createSettingsV2Hook([
  'translatorHintDisabled',
  'translatorDefaultTargetLang',
]);

/** Detects the language of a text sample, unless the user has switched the translation hint off. */
export function useOnDetectLanguage({
  sample,
  onDetectLanguage,
}: {
  sample: string;
  onDetectLanguage: (language: string) => void;
}): void {
  const { translator } = useFeatureSet();
  const { result: setting } = useTranslatorSetting({ skip: !translator || !sample });
  // Stays false while the setting is loading or has failed to load, so detection waits for a
  // definite answer.
  const mayShowHint = Boolean(setting?.isOk() && !setting.value.translatorHintDisabled);
  // An effect event calls the newest callback, and a changed callback does not rerun detection.
  const report = useEffectEvent(onDetectLanguage);

  useEffect(() => {
    if (!mayShowHint || !translator || !sample) return;
    // Cleared on cleanup, so a slow result for an earlier sample is dropped.
    let isCurrent = true;
    void translator.detectLanguage({ text: sample }).then((result) => {
      if (isCurrent && result.isOk() && result.value) report(result.value);
    });
    return () => {
      isCurrent = false;
    };
  }, [mayShowHint, translator, sample]);
}
