/*
 * Gathers what the translation bar and the mail body need into one controller object. The user's
 * choices, the saved setting and the application language are combined into a request, or into
 * none while translation is off. The request drives the run, and the value of the run gives the
 * status, the failure prompt and the body to show. In parallel, a language sample of the body
 * decides whether the bar opens by itself.
 */
import { useMemo, useState } from 'react';
import { useAppLanguage, useConfirmAi, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useDisplayableBody } from '../body/index.ts';
import { resolveFailurePrompt } from './resolveFailurePrompt.ts';
import type { TranslationViewerMode } from './TranslationViewer.tsx';
import { appLangToTranslationLangMap, autoDetectSourceLanguage } from './translationLanguages.ts';
import type { TranslationValue } from './translationTypes.ts';
import { useLanguageSample } from './useLanguageSample.ts';
import { useOnDetectLanguage, useTranslatorSetting } from './useOnDetectLanguage.ts';
import { useTranslationFeedback } from './useTranslationFeedback.ts';
import { useTranslationRun } from './useTranslationRun.ts';

/** What the user has chosen for one mail. */
interface Choices {
  mailId: string;
  isOpen?: boolean;
  /** Set while translation is on. Each press of Translate makes a new object, and so a new run. */
  autoUpdateTranslation?: object;
  /**
   * Kept for both translators but used only with the older one; otherwise the source language is
   * detected.
   */
  sourceLanguage?: string;
  targetLanguage?: string;
}

export type MailTranslateController = ReturnType<typeof useMailDetailTranslateController>;

/**
 * A run that broke off after two segments counts as a success, so its partial text stays visible;
 * one that broke off at zero has no status, and the source is shown. The check for `all` covers a
 * body without segments, whose count is 0 although the run is complete.
 */
function resolveStatus(value: TranslationValue | undefined) {
  if (!value) return undefined;
  if (value.isLoading) return 'loading';
  return value.translatedSegmentCount > 0 || value.outcome?.kind === 'all' ? 'success' : undefined;
}

/** The state of one mail's translation. It starts afresh when `mailId` changes. */
export function useMailDetailTranslateController(mail: {
  mailId: string;
  body: string;
  isHtml: boolean;
}) {
  const { mailId } = mail;
  const { t } = useTranslation();
  const { body, isHtml } = useDisplayableBody(mail.body, mail.isHtml);
  const { translator, enableAiMailTranslation } = useFeatureSet();
  const confirmAi = useConfirmAi();
  const isLegacy = !enableAiMailTranslation;
  const [viewerMode, setViewerMode] = useState<TranslationViewerMode>('translation-only');
  const [choices, setChoices] = useState<Choices>({ mailId });
  // Setting state during render makes React render again at once, before the children, so the
  // choices of the previous mail are not shown under the new one.
  if (choices.mailId !== mailId) setChoices({ mailId });
  // The comparison drops late changes: if the AI question is answered after the user has moved to
  // another mail, that mail is left alone.
  const choose = (changes: Partial<Choices>) =>
    setChoices((last) => (last.mailId === mailId ? { ...last, ...changes } : last));

  const sample = useLanguageSample(body, isHtml, Boolean(translator));
  // The setting is not requested until a sample exists, so mails that are only passed cost no
  // request.
  const { result: setting } = useTranslatorSetting({ skip: !translator || !sample });
  const defaultLanguage = setting?.isOk() ? setting.value.translatorDefaultTargetLang : undefined;
  const appLanguage = appLangToTranslationLangMap[useAppLanguage().current.language.key];
  useOnDetectLanguage({
    sample,
    onDetectLanguage(detectedLanguage) {
      // With `en` as the default and `fr` as the application language, a mail in `de` opens the
      // bar, while one in `en` or `fr` leaves it as it is.
      if (![defaultLanguage, appLanguage].includes(detectedLanguage)) choose({ isOpen: true });
    },
  });

  const { autoUpdateTranslation } = choices;
  // A choice made for this mail comes first. `||` then lets the application language step in for
  // an empty default as well as a missing one.
  const targetLanguage = choices.targetLanguage ?? (defaultLanguage || appLanguage);
  const sourceLanguage = (isLegacy && choices.sourceLanguage) || autoDetectSourceLanguage;
  // The request keeps its identity until one of these values changes. `autoUpdateTranslation` is
  // listed so that pressing Translate again yields a new request even when the text and languages
  // are the same, as Retry needs.
  const request = useMemo(
    () =>
      autoUpdateTranslation && targetLanguage
        ? { body, isHtml, sourceLanguage, targetLanguage }
        : undefined,
    [autoUpdateTranslation, body, isHtml, sourceLanguage, targetLanguage],
  );
  const { value, onTranslationRendered } = useTranslationRun(request, isLegacy);
  const feedback = useTranslationFeedback(request);
  const status = resolveStatus(value);

  /** Opens the bar and translates, into the selected language unless one is given. */
  async function translateTo(language = targetLanguage) {
    // The question comes before any change, so declining leaves the bar and the body as they were.
    if (!isLegacy && !(await confirmAi())) return;
    choose({ isOpen: true, targetLanguage: language, autoUpdateTranslation: {} });
  }

  return {
    isAvailable: Boolean(translator),
    isOpen: Boolean(translator && choices.isOpen),
    isLegacy,
    status,
    failurePrompt: value && resolveFailurePrompt(value, t),
    /** Absent while the source body is shown. */
    translation:
      status && value?.translatedBody !== undefined
        ? { body: value.translatedBody, isHtml }
        : undefined,
    onTranslationRendered,
    sourceLanguage,
    targetLanguage,
    viewerMode,
    setViewerMode,
    feedback,
    translateTo,
    selectSourceLanguage: (language: string) => choose({ sourceLanguage: language }),
    // While translation is on, a new target language changes the request and translates again;
    // while it is off, the choice is only remembered.
    selectTargetLanguage: (language: string) => choose({ targetLanguage: language }),
    // Dropping the object removes the request and brings back the source, while the bar stays open
    // and keeps its languages.
    restoreSource: () => choose({ autoUpdateTranslation: undefined }),
    close: () => choose({ isOpen: false, autoUpdateTranslation: undefined }),
  };
}
