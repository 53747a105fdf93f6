import { toForwardedAttachment } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import type { FoundAttachment } from 'corvane-request-routes';
import {
  useAccessPolicyPermissions,
  useApp,
  useShowError,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useAttachmentDownload, useMailAttachPreview } from '../mailViews.ts';
import { convertSearchAttachItemToIAttachment } from './foundAttachment.ts';

export type FoundAttachmentActions = ReturnType<typeof useFoundAttachmentActions>;

/** Render `previewNode` once. An action that isn't offered is undefined. */
export function useFoundAttachmentActions() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { forwardMailAttachments } = useApp().mail;
  const { attachmentPreview } = useAccessPolicyPermissions();
  const userEmail = useUserSetting('email') ?? '';
  const { download, downloadBig, isOffered, isAllowed, deniedTooltip } = useAttachmentDownload();
  const { show, previewNode } = useMailAttachPreview(undefined, {
    getTabSource: ({ objectId: mailId, attachmentId }) => ({ type: 'mail', mailId, attachmentId }),
    getFileActions: (file) => ({ onDownload: isOffered ? () => download(file) : undefined }),
  });
  const toAttachment = (item: FoundAttachment) =>
    convertSearchAttachItemToIAttachment(item, userEmail);

  function preview(item: FoundAttachment): void {
    if (attachmentPreview !== 'allowed') return;
    const attachment = toAttachment(item);
    if (item.type === 'big') {
      void message.error(t('search.attachment.error.preview.big.attachment'));
    } else if (attachment.attachmentId && attachment.objectId) {
      show(attachment.attachmentId, [attachment]);
    } else {
      const reason = 'The search result has no attachment id or no mail id.';
      showError({ code: GlobalErrCode.ATTACHMENT_SEARCH_NO_ID, reason }, 'misctext.loadFailed');
    }
  }

  return {
    previewNode,
    preview,
    attachmentPreview,
    canShare: isAllowed,
    deniedTooltip,
    download: isOffered
      ? (item: FoundAttachment) =>
          item.type === 'big' ? downloadBig(item) : download(toAttachment(item))
      : undefined,
    forward:
      forwardMailAttachments &&
      ((item: FoundAttachment) =>
        forwardMailAttachments([toForwardedAttachment(toAttachment(item))])),
  };
}
