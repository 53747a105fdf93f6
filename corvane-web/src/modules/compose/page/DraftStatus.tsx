import { textEllipsisCss, useObservable } from 'corvane-component';
import { dayjs } from 'corvane-utils';
import { useEffect } from 'react';
import { styled } from 'styled-components';
import { useCoreSDK, useTimeZone, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useIsUnsaved } from '../composer/useComposerValue.ts';
import type { ComposePageModel } from './useComposePage.ts';

const Status = styled.div<{ $color: 'colorTextTertiary' | 'colorTextWarn' | 'colorTextError' }>`
  ${textEllipsisCss}
  flex: 1;
  min-width: 0;
  padding-left: 8px;
  color: ${({ theme, $color }) => theme[$color]};
  font-size: ${({ theme }) => theme.fontSizeS};
  text-align: end;
`;

/** Tells where the mail is kept: on the server, only on this computer, or nowhere yet. */
export function DraftStatus({ page }: { page: ComposePageModel }) {
  const { mail, hasLocalBackup } = page;
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const { lastSavedTime } = mail.draftInfo;
  const isSaving = useObservable(mail.runningSaves) > 0;
  const isBodyDirty = useObservable(page.body.isDirty);
  const isUnsaved = useIsUnsaved(page.composer, page.body.isDirty);

  // The application asks before it quits. A mail that is being sent might never leave.
  const { markUnsavedDraft, markUnfinishedWork } = useUserAgent();
  const { accountId } = useCoreSDK();
  const { isSubmitting, isWaitingToSend } = page;
  const isAtRisk = isUnsaved || isSubmitting;
  useEffect(
    () => (isAtRisk ? markUnsavedDraft?.({ isDescribed: isSubmitting }) : undefined),
    [isAtRisk, isSubmitting, markUnsavedDraft],
  );
  const subject = page.composer.value.mailData.subject.trim() || t('misctext.subject.none');
  useEffect(() => {
    if (!isSubmitting) return;
    const text = t('compose.send.waits', { subject });
    // Once its request is under way, the mail may have left.
    const interruptedText = isWaitingToSend ? text : undefined;
    return markUnfinishedWork?.({ accountId, text, interruptedText });
  }, [isSubmitting, isWaitingToSend, markUnfinishedWork, accountId, subject, t]);

  function describe() {
    if (isUnsaved && mail.localDraftError) {
      return ['colorTextError', t('compose.draft.not.saved')] as const;
    }
    // What was typed since the last backup isn't on this computer's disk yet.
    const isBackedUp = hasLocalBackup && !isBodyDirty && !isSaving;
    if (isUnsaved && isBackedUp) return ['colorTextWarn', t('compose.draft.local')] as const;
    if (isSaving || (isUnsaved && hasLocalBackup))
      return ['colorTextTertiary', t('compose.draft.saving')] as const;
    if (lastSavedTime === undefined) return ['colorTextTertiary', ''] as const;
    const time = dayjs.safeTz(lastSavedTime, timeZone).format(t('datetime.calendar.sameDay'));
    return ['colorTextTertiary', t('compose.draft.saved', { time })] as const;
  }

  const [color, text] = describe();
  return (
    <Status $color={color} title={text}>
      {text}
    </Status>
  );
}
