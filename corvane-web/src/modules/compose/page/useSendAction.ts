import { useRunningFn } from 'corvane-component';
import { SendMailType } from 'corvane-core-sdk';
import { err, GlobalErrCode, isNetworkFailure } from 'corvane-err-utils';
import { useLayoutEffect, useRef } from 'react';
import { type ExtensionComposeOptionValues, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LogType, openSurvey, pageTracker, UserTrackingId } from '#web/service/tracking/index.ts';
import { hasUploadEnded } from '../attachments/useAttachmentReadyTask.ts';
import type { ComposeDrop } from '../attachments/useComposeDrop.tsx';
import type { BodyLink } from '../body/createBodyLink.ts';
import { waitForPendingEditorChanges } from '../body/waitForPendingEditorChanges.ts';
import { runExclusiveSend } from '../composer/composerOwnership.ts';
import { handleSendMailResult } from '../composer/handleSendMailResult.tsx';
import type { MailComposer } from '../composer/useMailComposer.ts';
import type { SmimeSetting } from '../options/smime/useSendMailSmimeSetting.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import type { MergeChecks } from './mergeOptions.ts';

interface SendActionOptions extends Pick<ComposeDrop, 'captureMailDropWaiter'> {
  composer: Composer;
  mail: MailComposer;
  body: BodyLink;
  smime: SmimeSetting;
  composeOptions: ExtensionComposeOptionValues;
  commitRecipients: () => Promise<unknown> | undefined;
  confirmMerge: MergeChecks['confirmSend'] | undefined;
  /** Starts the send again once the running uploads have ended. */
  sendWhenUploaded: () => void;
  ensurePassword: () => Promise<boolean>;
  onSent: () => void;
}

const tryShowAiWritingNpsForm = () => openSurvey({ id: 'mail-ai-writing-nps' });

/** Sends the mail after its waits and confirmations. Only one send runs at a time. */
export function useSendAction(options: SendActionOptions) {
  const { t } = useTranslation();
  const { confirm, message, alert } = useUserAgent();
  // The page stays editable while a send waits, so each step reads the latest render.
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });
  const { composer, body } = options;
  const { editorRef } = body;

  /** A page that went away in the meantime has left its body in the composer. */
  async function writeBody(): Promise<boolean> {
    if (!(await waitForPendingEditorChanges(editorRef))) return false;
    return !editorRef.current || body.syncEditorContent();
  }

  /** Resolves to undefined if the mail can't be encrypted as chosen and shouldn't leave without. */
  async function agreeOnSmime(sheetRecipients: readonly string[] | undefined) {
    const {
      smimeComposeUserSetting: chosen,
      smimeSendMailConfig: applied,
      defaultsError,
    } = await latest.current.smime.resolveSendConfig(sheetRecipients);
    if (applied.encryptEnabled || !(chosen.encryptEnabled || defaultsError)) return applied;
    // Without a connection, the mail can't leave in any way. A timeout may concern the settings only.
    if (
      defaultsError &&
      isNetworkFailure(defaultsError.code) &&
      defaultsError.code !== GlobalErrCode.REQUEST_TIMEOUT
    ) {
      await handleSendMailResult({ sendResult: err(defaultsError), t, message, alert });
      return undefined;
    }
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content: t(defaultsError ? 'smime.settings.unknown' : 'smime.encrypt.notMatch'),
      okText: t('smime.unencrypted.sendMail'),
    });
    return isConfirmed ? applied : undefined;
  }

  const [isSubmitting, submit] = useRunningFn(async () => {
    const waitForMailDrops = options.captureMailDropWaiter();
    if (!(await writeBody())) return;
    await latest.current.commitRecipients();
    const { confirmMerge } = latest.current;
    const merge = confirmMerge ? await confirmMerge() : { sheetRecipients: undefined };
    if (!merge) return;
    const smimeConfig = await agreeOnSmime(merge.sheetRecipients);
    if (!smimeConfig || !(await latest.current.ensurePassword())) return;

    const hasInsertedAiGeneratedContent =
      editorRef.current?.hasInsertedAiGeneratedContent?.() ?? false;
    const kind = composer.getSendMailOption();
    const repliedMailId = kind?.type === SendMailType.ReplyMail ? kind.replyMailId : undefined;
    if (!(await waitForMailDrops())) return;
    if (!composer.value.attachments.every(hasUploadEnded)) return latest.current.sendWhenUploaded();

    const { isSuccess } = await latest.current.mail.send({
      ...merge,
      smimeConfig: smimeConfig.signatureEnabled ? smimeConfig : undefined,
      composeOptions: latest.current.composeOptions,
      async beforeLeaving() {
        await latest.current.commitRecipients();
        return writeBody();
      },
    });
    pageTracker.record({
      logKey: UserTrackingId.SendMail.Click,
      logType: LogType.Click,
      c1: JSON.stringify({ repliedMailId, hasInsertedAiGeneratedContent }),
    });
    if (!isSuccess) return;
    if (hasInsertedAiGeneratedContent) tryShowAiWritingNpsForm();
    latest.current.onSent();
  });

  async function send() {
    if (!editorRef.current) return;
    await runExclusiveSend(composer, submit);
  }

  return { send, isSubmitting };
}
