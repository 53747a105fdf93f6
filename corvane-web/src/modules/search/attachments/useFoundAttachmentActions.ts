/*
 * Supplies the preview, download and forward actions for attachments found by a search. Each item
 * is converted to an attachment entry, which the viewer and most actions take. `preview` opens the
 * viewer with the handlers from `getSharing`, which callers can also use for their own buttons.
 * What is offered depends on the mail's confidentiality, the access policy and the download hook.
 */
import { toForwardedAttachment } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { GlobalErrCode } from 'corvane-err-utils';
import type { FoundAttachment } from 'corvane-request-routes';
import { useState } from 'react';
import {
  useAccessPolicyPermissions,
  useApp,
  useCoreSDK,
  useLateOpening,
  useShowError,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useAttachmentDownload, useMailAttachPreview } from '../mailViews.ts';
import { convertSearchAttachItemToIAttachment } from './foundAttachment.ts';

export type FoundAttachmentActions = ReturnType<typeof useFoundAttachmentActions>;

const isSpam = ({ message }: FoundAttachment) => message?.folderId === SystemFolderIds.spam;

/** The sender of a confidential mail has forbidden copying, forwarding and downloading. */
const isOperationForbidden = ({ message }: FoundAttachment) =>
  Boolean(message?.confidentialityForSave?.operationForbidden);

/** Render `previewNode` once. */
export function useFoundAttachmentActions() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const { mailSDK } = useCoreSDK();
  const { forwardMailAttachments } = useApp().mail;
  const startOpening = useLateOpening({ staysInPage: true });
  const { attachmentPreview } = useAccessPolicyPermissions();
  const userEmail = useUserSetting('email') ?? '';
  const { download, downloadBig, isOffered, isAllowed, deniedTooltip } = useAttachmentDownload();
  // Kept as state because the viewer's `isRestricted` is worked out during render, for the item
  // shown last.
  const [previewed, setPreviewed] = useState<FoundAttachment>();
  const { show, previewNode } = useMailAttachPreview(undefined, {
    getTabSource: ({ objectId: mailId, attachmentId }) => ({ type: 'mail', mailId, attachmentId }),
    isRestricted: previewed && isOperationForbidden(previewed),
  });
  const toAttachment = (item: FoundAttachment) =>
    convertSearchAttachItemToIAttachment(item, userEmail);

  function preview(item: FoundAttachment): void {
    if (attachmentPreview !== 'allowed') return;
    const attachment = toAttachment(item);
    // Tested before the ids, so a big attachment gets its own message even if it has none.
    if (item.type === 'big') {
      void message.error(t('search.attachment.error.preview.big.attachment'));
    } else if (attachment.attachmentId && attachment.objectId) {
      setPreviewed(item);
      const { download: onDownload, forward: onForward } = getSharing(item);
      show(attachment.attachmentId, [attachment], { onDownload, onForward });
    } else {
      const reason = 'The search result has no attachment id or no mail id.';
      showError({ code: GlobalErrCode.ATTACHMENT_SEARCH_NO_ID, reason }, 'misctext.loadFailed');
    }
  }

  /** The actions that are offered for an attachment, by the rules of the reading pane. */
  function getSharing(item: FoundAttachment) {
    // Without handlers, neither action is offered, in the viewer or elsewhere.
    if (isOperationForbidden(item)) return {};
    const attachment = toAttachment(item);
    // A big attachment is downloaded from the search item itself, the others from the converted
    // entry.
    const save = () => (item.type === 'big' ? downloadBig(item) : download(attachment));
    const warn = () => void message.warning(t('mail.attachment.spam.prompt'));
    /** Only the mail's own window has the key of an encrypted file. */
    async function forward() {
      // Called before the wait for the mail's details; the function it returns then opens the
      // forward.
      const openWhenAwaited = startOpening();
      const mail = await mailSDK.getMailDetailAsync({ mailId: attachment.objectId });
      // Only an answer that says the mail is encrypted stops here. After a failed request, the
      // forward goes on.
      if (mail.isOk() && mail.value.endToEndEncrypted) {
        void message.warning(t('search.attachment.error.forward.encrypted'));
        return;
      }
      const open = () => forwardMailAttachments?.([toForwardedAttachment(attachment)]);
      const { attachmentId, fileName: name, objectId } = attachment;
      // One mail can hold several attachments, so the mail id alone wouldn't tell their openings
      // apart.
      const id = `${objectId} ${attachmentId} ${name}`;
      openWhenAwaited({ name, actionTitle: t('misctext.forward'), id, open });
    }
    // An undefined handler means that the action isn't offered. For spam, the download is still
    // offered, but choosing it only shows the warning.
    return {
      download: isOffered ? () => void (isSpam(item) ? warn() : save()) : undefined,
      forward: forwardMailAttachments && (() => void forward()),
    };
  }

  return {
    previewNode,
    preview,
    attachmentPreview,
    canShare: isAllowed,
    deniedTooltip,
    getSharing,
  };
}
