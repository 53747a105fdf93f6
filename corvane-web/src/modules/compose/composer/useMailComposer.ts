import { GlobalErrCode } from 'corvane-err-utils';
import { observable } from 'corvane-utils';
import type { ParseKeys } from 'i18next';
import { useEffect, useMemo, useState } from 'react';
import {
  type CommandResult,
  type ExtensionComposeOptionValues,
  failed,
  useExpiredSignIn,
  useFeatureSet,
  useRetryWhenOnline,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { mailCryptoFailureTexts } from '#web/service/mailCrypto/failureTexts.ts';
import { LogType, pageTracker, UserTrackingId } from '#web/service/tracking/index.ts';
import type { BodyLink } from '../body/createBodyLink.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { finishIfSent } from './composerOwnership.ts';
import { autoSaveIntervalMs, createAutoSaver } from './createAutoSaver.ts';
import { handleSendMailResult } from './handleSendMailResult.tsx';
import { getAllRecipients, getNewAddedRecipients } from './sendChecks.ts';
import { useAutoSaveTask } from './useAutoSaveTask.ts';
import { useComposerStart } from './useComposerStart.ts';
import { useComposerValue } from './useComposerValue.ts';
import { useMailBackup } from './useMailBackup.ts';
import { useNotFoundRecipients } from './useNotFoundRecipients.ts';
import { useSendDelay } from './useSendDelay.ts';
import type { SendDialogs } from './useSendDialogs.ts';
import { type FocusField, type SendFacts, useSendQuestions } from './useSendQuestions.tsx';
import { useSendWithUndo } from './useSendWithUndo.ts';

export type MailComposer = ReturnType<typeof useMailComposer>;

export interface SendRequest extends SendFacts {
  composeOptions: ExtensionComposeOptionValues;
  /** Runs after the last question, right before the mail leaves. False stops the send. */
  beforeLeaving: () => Promise<boolean>;
}

/** Starts, auto-saves, saves and sends one compose model, and tells the user how that went. */
export function useMailComposer(
  composer: Composer,
  {
    body,
    dialogs,
    enableMailTracking,
    focusField,
    onComposeFinish,
  }: {
    body: BodyLink;
    dialogs: SendDialogs;
    enableMailTracking: boolean | undefined;
    focusField: FocusField;
    onComposeFinish: () => void;
  },
) {
  const { t } = useTranslation();
  const { getOnBeforeSendMailFn } = useFeatureSet();
  const { message } = useUserAgent();
  const showError = useShowError();
  const sendWithUndo = useSendWithUndo();
  const { loadSendDelaySeconds } = useSendDelay();
  const signIn = useExpiredSignIn();

  const value = useComposerValue(composer);
  const { mailData, isDefaultContentReady: isReady } = value;
  const { initialValue, startError, restart, closeSentMail } = useComposerStart(
    composer,
    onComposeFinish,
  );
  const isRecipientNotFound = useNotFoundRecipients(composer, mailData);
  const questions = useSendQuestions({
    composer,
    mailData,
    initialValue,
    isRecipientNotFound,
    focusField,
    dialogs,
  });
  const [runningSaves] = useState(() => observable(0));

  async function writeDraft(ignoreUnreadyAttachments: boolean) {
    runningSaves.setValue(runningSaves.getValue() + 1);
    const saved = await composer.saveDraft({ ignoreUnreadyAttachments, enableMailTracking });
    runningSaves.setValue(runningSaves.getValue() - 1);
    if (saved.isErr() && finishIfSent(composer)) closeSentMail();
    return saved;
  }

  const autoSaver = useMemo(() => createAutoSaver(composer, body), [composer, body]);
  const { start: startAutoSave } = useAutoSaveTask({
    intervalMs: autoSaveIntervalMs,
    async onSave() {
      if (!autoSaver.applies()) return;
      if (await autoSaver.prepare()) void writeDraft(true);
      pageTracker.record({ logKey: UserTrackingId.SaveDraft.Click, logType: LogType.Click });
    },
  });
  useRetryWhenOnline(autoSaver.forgetAttempt);
  useMailBackup(composer, body);
  // A compose that failed to start has no sender, so it could not be saved.
  useEffect(() => {
    if (!isReady) return;
    startAutoSave();
    // A backup has the body as it stood in the page.
    if (composer.isRestored) body.markEdited();
  }, [isReady, startAutoSave, composer, body]);

  async function saveOnRequest(
    unfinishedUploadsKey: ParseKeys,
    isSilence = false,
  ): Promise<CommandResult & { draftMailId?: string }> {
    if (!isSilence && !(await questions.confirmSave())) return failed;
    const saved = await writeDraft(isSilence);
    if (saved.isOk()) return { isSuccess: true, draftMailId: saved.value.draftMailId };
    if (composer.wasSentBefore) return failed;
    const { code, reason, message: serverText } = saved.value;
    const cryptoFailure = mailCryptoFailureTexts[code];
    if (code === GlobalErrCode.MAIL_SEND_MAIL_ATTACHMENT_UPLOAD_NOT_FINISHED) {
      showError({ code, reason }, unfinishedUploadsKey);
    } else if (signIn.hasExpired()) {
      void message.error(t('mail.account.settings.reauthRequired'));
    } else if (cryptoFailure) {
      void message.error(t(cryptoFailure.key));
    } else {
      showError({ code, reason, message: serverText }, 'compose.prompt.save.draft.fail');
    }
    return failed;
  }

  async function send(request: SendRequest): Promise<CommandResult> {
    const { smimeConfig, composeOptions } = request;
    if (!(await questions.confirmFiles(request))) return failed;
    const countFailed = () =>
      composer.value.attachments.filter(({ status }) => status === 'FAILED').length;
    const acceptedFailures = countFailed();
    const sendDelaySeconds = await loadSendDelaySeconds();
    const verdict = await getOnBeforeSendMailFn?.()({ composeOptions });
    const mayLeave =
      verdict?.canSend !== false &&
      (await request.beforeLeaving()) &&
      (await questions.checkRecipients());
    if (!mayLeave) return failed;

    const options = {
      smimeConfig,
      enableMailTracking,
      customExtendHeaders: verdict?.extendHeaders,
      ignoreFailedAttachments: countFailed() <= acceptedFailures,
    };
    const caretOffset = body.editorRef.current?.getCaretOffset?.();
    const sendResult = await sendWithUndo(composer, options, { sendDelaySeconds, caretOffset });
    // The service's refusal comes before the account's new status.
    const isRefused =
      sendResult.isErr() && sendResult.value.code === GlobalErrCode.REQUEST_NOT_AUTH;
    if (isRefused || (sendResult.isErr() && signIn.hasExpired())) {
      const { isConfirmed } = await dialogs.confirm({
        title: t('compose.send.failed.title'),
        content: t('mail.account.settings.reauthRequired'),
        okText: t('mail.account.settings.relogin'),
      });
      if (isConfirmed) signIn.signIn();
      return failed;
    }
    return { isSuccess: await handleSendMailResult({ sendResult, t, message, ...dialogs }) };
  }

  return {
    ...value,
    setSubject: composer.setSubject.bind(composer),
    setBodyContent: composer.setBodyContent.bind(composer),
    setBodyContentType: composer.setBodyContentType.bind(composer),
    setConfidentialMailConfig: composer.setConfidentialMailConfig.bind(composer),
    appendAttachment: composer.appendAttachment.bind(composer),
    isReady,
    startError,
    restart,
    runningSaves,
    hasNewRecipients:
      initialValue !== undefined &&
      getAllRecipients(getNewAddedRecipients(initialValue.mailData, mailData)).length > 0,
    isRecipientNotFound,
    confirmSend: questions.confirmSend,
    /** `isSilence` neither asks about failed uploads nor waits for running ones. */
    saveDraft: ({ isSilence }: { isSilence?: boolean } = {}) =>
      saveOnRequest('compose.label.save.wait.for.attach', isSilence),
    saveDraftForPrint: () => saveOnRequest('compose.print.wait.for.attach'),
    send,
  };
}
