/*
 * Waits for the mail module's reading views while this module loads, so importers can use them
 * like static exports.
 */
import { loadMailReadingViews } from '#web/modules/mail/index.ts';

export const {
  BodyWatermark,
  createAttachmentPreviewAction,
  MailBody,
  MailDetailAttachmentList,
  MailDetailExternalAttachmentList,
  MailRecipientDetail,
  Pane,
  PaneScroller,
  useAttachmentDownload,
  useBodyImageDownloadControl,
  useKeywordHighlight,
  useMailAttachPreview,
} = await loadMailReadingViews();
