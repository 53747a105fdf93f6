export { MailBody, useBodyImageDownloadControl } from './body/index.ts';
export { MailDetailExternalAttachmentList } from './reading/attachments/MailDetailExternalAttachmentList.tsx';
export { useAttachmentDownload } from './reading/attachments/useAttachmentDownload.ts';
export { BodyWatermark } from './reading/card/BodyWatermark.tsx';
export { MailDetailAttachmentList, MailRecipientDetail } from './reading/index.ts';
export { Pane, PaneScroller } from './reading/paneLayout.ts';
export { useKeywordHighlight } from './reading/useKeywordHighlight.ts';
export {
  createAttachmentPreviewAction,
  useMailAttachPreview,
} from './shared/useMailAttachPreview.ts';
