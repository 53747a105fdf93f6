import { useReactiveValue } from 'corvane-component';
import { ComposeMailModelSendMailStatus } from 'corvane-core-sdk';
import { useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { useApp, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useConfirmEncryptedPrint } from '#web/modules/mail/index.ts';
import type { ComposeAttachmentEntryHandle } from '../attachments/ComposeAttachmentEntry.tsx';
import { hasUploadEnded, useAttachmentReadyTask } from '../attachments/useAttachmentReadyTask.ts';
import { useComposeBigAttachmentDisplay } from '../attachments/useComposeBigAttachmentDisplay.ts';
import { useComposeDrop } from '../attachments/useComposeDrop.tsx';
import { createBodyLink } from '../body/createBodyLink.ts';
import { getAllRecipients } from '../composer/sendChecks.ts';
import { useComposerValue } from '../composer/useComposerValue.ts';
import { useMailComposer } from '../composer/useMailComposer.ts';
import type { ComposeFieldsHandle } from '../fields/ComposeFields.tsx';
import { useComposeConfidentialMail } from '../options/confidential/useComposeConfidentialMail.tsx';
import { useEncryptionSetting } from '../options/encryption/useEncryptionSetting.tsx';
import { useSendMailSmimeSetting } from '../options/smime/useSendMailSmimeSetting.ts';
import { useExtensionComposeOptions } from '../options/useExtensionComposeOptions.ts';
import { type MailSwitch, useMailSwitches } from '../options/useMailSwitches.ts';
import { useMailTrackingConfig } from '../options/useMailTrackingConfig.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { useTemplateContext } from '../templates/useTemplateContext.ts';
import type { MergeChecks } from './mergeOptions.ts';
import { useCloseGuard } from './useCloseGuard.ts';
import { useOnlineDocuments } from './useOnlineDocuments.ts';
import { useOriginAttachments } from './useOriginAttachments.tsx';
import { useSendAction } from './useSendAction.ts';
import { useSendShortcut } from './useSendShortcut.ts';

export type ComposePageModel = ReturnType<typeof useComposePage>;

export interface ComposePageOptions {
  composer: Composer;
  isCompact: boolean;
  isActiveTab: boolean;
  /** Makes it the page of a mail merge. */
  merge?: MergeChecks;
  /** Closes the window without asking. */
  onComposeFinish: () => void;
}

/** The state and the actions that the main and the compact compose page share. */
export function useComposePage({
  composer,
  isCompact,
  isActiveTab,
  merge,
  onComposeFinish,
}: ComposePageOptions) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { printMail } = useApp().mail;
  const confirmEncryptedPrint = useConfirmEncryptedPrint();
  const { showMailTracking } = useFeatureSet();
  const rootRef = useRef<HTMLDivElement>(null);
  const fieldsRef = useRef<ComposeFieldsHandle>(null);
  const entryRef = useRef<ComposeAttachmentEntryHandle>(null);
  const commitRecipients = () => fieldsRef.current?.commit();

  const { attachments, mailData, sendMailStatus } = useComposerValue(composer);
  const isHtml = mailData.body.contentType === 'html';
  const { editorRef, setEditorRef } = useComposeBigAttachmentDisplay(attachments, isHtml);
  const body = useMemo(() => createBodyLink(composer, editorRef), [composer, editorRef]);
  const { enableMailTracking, setEnableMailTracking } = useMailTrackingConfig(composer);
  const mail = useMailComposer(composer, {
    body,
    onComposeFinish,
    enableMailTracking: showMailTracking ? enableMailTracking : undefined,
    focusField: (field) => fieldsRef.current?.focus(field),
  });
  // What is typed after the mail has left would be lost.
  const isLocked = !mail.isReady || sendMailStatus !== ComposeMailModelSendMailStatus.Ready;

  const smime = useSendMailSmimeSetting(composer);
  const confidential = useComposeConfidentialMail(mail);
  const encryption = useEncryptionSetting(composer, { mailData, isMerge: merge !== undefined });
  const { composeOptions, checkboxes } = useExtensionComposeOptions(composer);
  const templates = useTemplateContext({ composer, body });
  const drop = useComposeDrop({ composer, disabled: isLocked });
  const uploads = useAttachmentReadyTask(attachments);
  const sending = useSendAction({
    composer,
    mail,
    body,
    smime,
    composeOptions,
    commitRecipients,
    confirmMerge: merge?.confirmSend,
    captureMailDropWaiter: drop.captureMailDropWaiter,
    sendWhenUploaded: (): void => void send(),
    ensurePassword: confidential.ensurePassword,
    onSent() {
      templates?.drainTemplateCopyMails();
      onComposeFinish();
    },
  });

  function whenUploaded(prompt: string, callback: () => void) {
    // A file that was attached a moment ago may not have rendered yet.
    const { attachments: current } = composer.value;
    if (current.every(hasUploadEnded)) return callback();
    const referencedAttachmentCount = current.length;
    uploads.setWaitForAttachmentReadyTask({ prompt, callback, referencedAttachmentCount });
  }
  async function send() {
    // When the uploads have ended, nobody may be there any more to correct an address.
    if (!composer.value.attachments.every(hasUploadEnded)) {
      await commitRecipients();
      if (!mail.checkRecipients()) return;
    }
    whenUploaded(t('compose.label.send.wait.for.attach.ready'), sending.send);
  }

  async function writeFieldsAndBody() {
    await Promise.all([commitRecipients(), body.flush()]);
    body.syncEditorContent();
  }

  async function saveDraft() {
    await writeFieldsAndBody();
    await mail.saveDraft();
  }

  async function print() {
    if (mailData.endToEndEncrypted && !(await confirmEncryptedPrint())) return;
    await writeFieldsAndBody();
    const { draftMailId } = await mail.saveDraftForPrint();
    if (draftMailId) printMail?.({ mailId: draftMailId });
  }

  const needsRecipients = !merge && getAllRecipients(mailData).length === 0;
  const focusRecipients = useEffectEvent(() => {
    if (needsRecipients) fieldsRef.current?.focus(mailData.separatedSend ? 'bcc' : 'to');
  });
  useLayoutEffect(() => {
    if (mail.isReady) focusRecipients();
  }, [mail.isReady]);

  const trackingSwitch: MailSwitch = {
    key: 'tracking',
    label: t('compose.option.tracking'),
    checked: enableMailTracking,
    onChange: setEnableMailTracking,
  };
  const { drafts } = useReactiveValue(mailSDK.getLocalDraftListReactiveModel()).value;
  const { hasNewRecipients } = mail;

  return {
    composer,
    mail,
    body,
    isCompact,
    isMerge: merge !== undefined,
    isLocked,
    needsRecipients,
    rootRef,
    fieldsRef,
    entryRef,
    setEditorRef,
    smime,
    confidential,
    encryption,
    templates,
    drop,
    onComposeFinish,
    switches: [
      ...useMailSwitches(composer).filter(({ key }) => !merge || key !== 'separatedSend'),
      ...(showMailTracking ? [trackingSwitch] : []),
      ...checkboxes,
    ],
    hasLocalBackup: drafts.some(({ id }) => id === composer.composeKey),
    closeGuard: useCloseGuard({ composer, mail, body, commitRecipients }),
    shortcutDialog: useSendShortcut({ rootRef, isActiveTab, isEnabled: !isLocked, send }),
    addOriginAttachments: useOriginAttachments({ composer, entryRef, hasNewRecipients, isCompact }),
    onlineDocumentEntry: useOnlineDocuments(composer, mail, body),
    waitingPrompt: uploads.waitForAttachmentReadyTask?.prompt,
    cancelWaiting: () => uploads.setWaitForAttachmentReadyTask(undefined),
    isSubmitting: sending.isSubmitting,
    send,
    async saveDraft() {
      if (merge && !(await merge.confirmSave())) return;
      whenUploaded(t('compose.label.save.wait.for.attach.ready'), saveDraft);
    },
    print: printMail && print,
    setPlainText(isPlainText: boolean) {
      if (body.syncEditorContent()) mail.setBodyContentType(isPlainText ? 'text' : 'html');
    },
  };
}
