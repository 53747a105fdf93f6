import type { AttachmentAction, PreviewFileActions } from 'corvane-component';
import { type AccessPolicy, type AttachmentEntry, toForwardedAttachment } from 'corvane-core-sdk';
import {
  convertIAttachmentToFilePreviewOption,
  resolvePreviewTitle,
  useFilePreview,
} from '#web/components/filePreview/index.ts';
import {
  useAccessPolicyPermissions,
  useApp,
  useAppLanguage,
  useCoreSDK,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type PreviewAttachmentSourceInfo, previewTabConfig } from '#web/service/tabs/index.ts';

export function createAttachmentPreviewAction({
  attachmentPreview,
  disabledTooltip,
  onClick,
  ...action
}: Omit<AttachmentAction, 'disabled'> & {
  attachmentPreview: AccessPolicy['attachmentPreview'];
  disabledTooltip?: string;
}): AttachmentAction {
  return attachmentPreview === 'allowed'
    ? { ...action, onClick }
    : { ...action, disabled: { tooltip: disabledTooltip } };
}

export interface MailAttachPreviewOptions {
  /** Downloading and the like, which depend on the view that shows the mail. */
  getFileActions?: (attachment: AttachmentEntry) => Omit<PreviewFileActions, 'onOpenInNewTab'>;
  /** Where a preview tab finds the attachment. Without it, previews open in the dialog only. */
  getTabSource?: (attachment: AttachmentEntry) => PreviewAttachmentSourceInfo;
  /** For confidential and encrypted mail: no forwarding, printing or copying. */
  isRestricted?: boolean;
}

/** Previews a mail's attachments. Render `previewNode` once. */
export function useMailAttachPreview(
  mail: { attachList?: readonly AttachmentEntry[] } | undefined,
  { getFileActions, getTabSource, isRestricted }: MailAttachPreviewOptions = {},
) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const { forwardMailAttachments } = useApp().mail;
  const language = useAppLanguage().current.language.key;
  const policy = useAccessPolicyPermissions();
  const share = policy.mailAndAttachmentDownloadAndShare;
  const explain = (decision: typeof share) =>
    decision === 'denied' ? t('iam.operation.denied.tooltip') : undefined;

  const { show: showFiles, previewNode } = useFilePreview({
    printDisabled: isRestricted || policy.mailPrint !== 'allowed',
    printDisabledTooltip: explain(policy.mailPrint),
    disableSelectionAndContextMenu: isRestricted || share !== 'allowed',
  });

  function show(
    attachmentId: string,
    attachments = mail?.attachList ?? [],
    fileActions?: PreviewFileActions,
  ): void {
    if (policy.attachmentPreview !== 'allowed') return;
    const texts = { unsupportedMessage: t('preview.prompt.unsupported') };
    function previewInNewTab(key: string) {
      const attachment = attachments.find((one) => one.attachmentId === key);
      const attachmentSourceInfo = attachment && getTabSource?.(attachment);
      if (!attachmentSourceInfo) return;
      const props = { accountId: sdk.accountId, attachmentSourceInfo };
      previewTabConfig.openTab({ props }).focus();
    }
    showFiles({
      focusedKey: attachmentId,
      previewInNewTab: getTabSource && previewInNewTab,
      entries: attachments.map((attachment) => ({
        uniqueKey: attachment.attachmentId,
        title: resolvePreviewTitle(attachment.fileName),
        option: () => convertIAttachmentToFilePreviewOption(sdk, attachment, language, texts),
        onForward:
          forwardMailAttachments && !isRestricted
            ? () => forwardMailAttachments([toForwardedAttachment(attachment)])
            : undefined,
        ...getFileActions?.(attachment),
        ...fileActions,
        downloadShareDisabled: share !== 'allowed',
        downloadShareDisabledTooltip: explain(share),
      })),
    });
  }

  return { show, previewNode };
}
