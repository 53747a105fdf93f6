/*
 * Offers a function that starts a mail to the feedback address with a preset subject and optional
 * attachments.
 */
import { type ComposeStart, useApp, useFeatureSet, useGlobalEnv } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** `openFeedbackPage` is absent where feedback is switched off or has no recipient. */
export function useOpenFeedbackPage() {
  const { t } = useTranslation();
  const { disableFeedback, feedbackMailSubject: subject } = useFeatureSet();
  const { startCompose } = useApp().mail;
  const email = useGlobalEnv('stringConfig')?.adviceEmail;
  // Returns an empty object, so callers can test for the function and hide their entry when it is
  // absent.
  if (disableFeedback || !startCompose || !email || !subject) return {};
  return {
    openFeedbackPage: ({ attachments }: Pick<ComposeStart, 'attachments'> = {}) =>
      startCompose({ to: [{ name: t('feedback.email.name'), email }], subject, attachments }),
  };
}
