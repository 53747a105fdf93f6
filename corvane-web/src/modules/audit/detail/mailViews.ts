import { loadMailReadingViews } from '#web/modules/mail/index.ts';

export const {
  BodyWatermark,
  createAttachmentPreviewAction,
  MailBody,
  MailDetailAttachmentList,
  MailRecipientDetail,
  Pane,
  PaneScroller,
  useAttachmentDownload,
  useBodyImageDownloadControl,
  useKeywordHighlight,
  useMailAttachPreview,
} = await loadMailReadingViews();
