/*
 * Keeps a like or dislike for one translation, thanks the user for a like and opens a survey for a
 * dislike. The choice is stored with its generation object and compared on reading, so a new
 * translation needs no reset.
 */
import { useState } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { openSurvey } from '#web/service/tracking/index.ts';

const surveyId = 'mail-translation-feedback';

type FeedbackChoice = 'like' | 'dislike';

/** The user's opinion of one translation; it is forgotten when `generation` changes. */
export function useTranslationFeedback(generation: object | undefined) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const [chosen, setChosen] = useState<{ generation?: object; choice: FeedbackChoice }>();
  // Holds the generations whose survey was submitted; a survey closed unsent can open again. Weak
  // references keep no old translation alive.
  const [surveyed] = useState(() => new WeakSet<object>());

  function choose(choice: FeedbackChoice) {
    if (!generation) return;
    setChosen({ generation, choice });
    if (choice === 'like') message.info(t('translation.feedback.thanks'));
    else if (!surveyed.has(generation)) {
      const onSubmit = () => void surveyed.add(generation);
      openSurvey({ id: surveyId, isAboutView: true, onSubmit });
    }
  }

  return { choice: chosen?.generation === generation ? chosen?.choice : undefined, choose };
}
