/*
 * Renders an event's description and attachments with the reading views of the mail module, which
 * are loaded before this module finishes evaluating. The attachment part combines the access
 * policy with the download hook to decide which actions a file gets, and one preview object serves
 * both the file list and the preview's own toolbar.
 */
import { type AttachmentAction, DownloadIcon, VisibilityOutlinedIcon } from 'corvane-component';
import type { AttachmentEntry, CalendarEventDetail } from 'corvane-core-sdk';
import { useAccessPolicyPermissions } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { loadMailReadingViews } from '#web/modules/mail/index.ts';

/**
 * The top-level await makes importers wait for the mail views, so the components below can use
 * them synchronously, with no loading state of their own.
 */
const {
  createAttachmentPreviewAction,
  MailBody,
  MailDetailAttachmentList,
  MailDetailExternalAttachmentList,
  useAttachmentDownload,
  useMailAttachPreview,
} = await loadMailReadingViews();

/** The description is as untrusted as a mail, and is rendered like one. */
export function EventBody({ detail: { body } }: { detail: CalendarEventDetail }) {
  // A body of nothing but whitespace renders nothing; any other is passed on untrimmed.
  return body.content.trim() ? <MailBody body={body.content} isHtml={body.html} /> : null;
}

export function EventAttachments({
  detail,
  isHighlighted,
}: {
  detail: CalendarEventDetail;
  isHighlighted: boolean;
}) {
  const { t } = useTranslation();
  const { attachmentPreview } = useAccessPolicyPermissions();
  const { download, downloadBig, isOffered, isAllowed, deniedTooltip } = useAttachmentDownload();
  // The two flags differ: `isOffered` decides whether the download action exists at all,
  // `isAllowed` whether it works. Offered but not allowed gives a disabled button with a tooltip;
  // not offered leaves only the preview.
  const canDownload = isOffered && isAllowed;

  const preview = useMailAttachPreview(detail, {
    // Names the file by event and attachment id, so a preview in a tab can be described without
    // handing over the file itself.
    getTabSource: ({ attachmentId }) => ({
      type: 'event-detail',
      eventId: detail.id,
      attachmentId,
    }),
    getFileActions: (file) => ({
      onDownload: isOffered ? () => download(file) : undefined,
      // Only the attachments of mail can be forwarded by reference.
      onForward: undefined,
    }),
  });

  function getActions(file: AttachmentEntry) {
    // Opening the file and clicking its preview button share this function, so both lead to the
    // same preview.
    const onOpen = () => preview.show(file.attachmentId);
    const previewAction = createAttachmentPreviewAction({
      key: 'preview',
      title: t('misctext.preview'),
      icon: <VisibilityOutlinedIcon size={16} />,
      onClick: onOpen,
      attachmentPreview,
      disabledTooltip: t('iam.operation.denied.tooltip'),
    });
    const downloadAction: AttachmentAction = {
      key: 'download',
      title: t('misctext.download'),
      icon: <DownloadIcon size={16} />,
      ...(isAllowed ? { onClick: () => download(file) } : { disabled: { tooltip: deniedTooltip } }),
    };
    const actions = isOffered ? [previewAction, downloadAction] : [previewAction];
    return { onOpen, actions, moreActions: [] };
  }

  const shared = { canDownload, isViewAttachHighlight: isHighlighted };
  return (
    <>
      <MailDetailAttachmentList
        {...shared}
        attachments={detail.attachList}
        bigAttachments={detail.bigAttachList}
        deniedTooltip={deniedTooltip}
        getActions={getActions}
        handleDownloadBigAttachment={downloadBig}
      />
      <MailDetailExternalAttachmentList
        {...shared}
        attachments={detail.externalAttachments ?? []}
      />
      {preview.previewNode}
    </>
  );
}
