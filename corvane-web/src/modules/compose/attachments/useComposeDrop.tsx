import { AttachmentIcon, CompleteIcon } from 'corvane-component';
import { toForwardedAttachment, toForwardedBigAttachment } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { type DragEvent, type HTMLAttributes, type ReactNode, useState } from 'react';
import { DropZone } from '#web/components/index.ts';
import {
  hasFiles,
  useCoreSDK,
  useDropFileHelper,
  useLocalAttachmentPicker,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AttachmentDragData,
  type MailDragData,
  useAttachmentDragDataAccessor,
  useMailDragDataAccessor,
} from '#web/modules/mail/index.ts';
import { resolveDroppedFiles } from '#web/utils/droppedFiles.ts';
import type { AttachmentTarget } from './AttachmentTarget.ts';
import { downloadDraggedMails, maxDroppedMails } from './drop/downloadDraggedMails.ts';
import { isEditorInternalDrag } from './drop/editorInternalDrag.ts';

export interface ComposeDrop {
  /** For the page's root element, which is positioned. */
  wrapperProps: HTMLAttributes<HTMLElement>;
  /** Rendered as the root's last child. */
  overlay: ReactNode;
  /** The returned wait resolves to false if something that was being attached could not be. */
  captureMailDropWaiter: () => () => Promise<boolean>;
}

const convertDraggedAttachments = (items: AttachmentDragData['attachments']) =>
  items.map(({ type, data }) =>
    type === 'normal'
      ? { ...toForwardedAttachment(data), contentId: data.contentId }
      : toForwardedBigAttachment(data),
  );

const isFileDrag = (event: DragEvent) =>
  hasFiles(event) && !isEditorInternalDrag(event.dataTransfer);

/** Attaches what is dropped on the page: other mails' attachments, mails and files. */
export function useComposeDrop(options: {
  composer: AttachmentTarget;
  disabled: boolean;
}): ComposeDrop {
  const { composer, disabled } = options;
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const getAttachmentDrag = useAttachmentDragDataAccessor().getDragSourceData;
  const mailDrags = useMailDragDataAccessor();
  const { permission, forceAsBigAttachment } = useLocalAttachmentPicker();
  // Otherwise, the upload itself waits until it is known.
  const enableFileUpload = permission === 'allowed' || permission === 'loading';
  const [scope] = useState(() => ({ pending: new Set<Promise<unknown>>(), failureVersion: 0 }));

  function getMailDrag() {
    const drag = enableFileUpload ? mailDrags.getDragSourceData() : undefined;
    if (!drag || drag.trait.confidentialMailForbidOperation) return undefined;
    const policy = drag.sdk.globalConfigSDK.getAccessPolicyRM().value;
    return policy.mailAndAttachmentDownloadAndShare === 'allowed' ? drag : undefined;
  }

  function onDropFiles(files: Iterable<File>) {
    for (const file of files) composer.appendAttachment(file, { forceAsBigAttachment });
  }

  async function attachDropped(dataTransfer: DataTransfer) {
    try {
      onDropFiles(await resolveDroppedFiles(dataTransfer));
    } catch {
      scope.failureVersion += 1;
      void message.error(t('upload.error.unreadable'));
    }
  }

  function trackDrop(attaching: Promise<unknown>) {
    const tracked = attaching.finally(() => scope.pending.delete(tracked));
    scope.pending.add(tracked);
  }

  async function uploadDraggedMails(drag: MailDragData) {
    const files = await downloadDraggedMails(drag);
    if (files.isOk()) return onDropFiles(files.value);
    scope.failureVersion += 1;
    const texts: Partial<Record<string, string>> = {
      [GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_COUNT_EXCEEDED]: t('attach.drag.eml.tooMany', {
        maxCount: maxDroppedMails,
      }),
      [GlobalErrCode.MAIL_COMPOSE_CANNOT_FORWARD_OPERATION_FORBIDDEN_CONFIDENTIAL_MAIL]: t(
        'compose.operate.confidential.mail.forbidden.tips',
      ),
      [GlobalErrCode.MAIL_EXPORT_ENCRYPTED_MAIL_UNSUPPORTED]: t('mail.e2e.encryption.summary'),
    };
    const message = texts[files.value.code] ?? '';
    showError({ ...files.value, message }, 'attach.drag.eml.failed');
  }

  function onDrop(event: DragEvent) {
    const attachmentDrag = getAttachmentDrag();
    const mailDrag = getMailDrag();
    if (attachmentDrag && attachmentDrag.accountId !== accountId) {
      void message.warning(t('compose.paste.other.account'));
    } else if (attachmentDrag) {
      composer.appendUploadedAttachments(convertDraggedAttachments(attachmentDrag.attachments));
    } else if (mailDrag) {
      trackDrop(uploadDraggedMails(mailDrag));
    } else if (enableFileUpload) {
      trackDrop(attachDropped(event.dataTransfer));
    }
  }

  const { wrapperProps, showDropZone, dropZoneProps, isDraggingOverDropZone } = useDropFileHelper({
    // Files are accepted even with uploads off: the browser would open them in place of the page.
    accept: (event) => Boolean(getAttachmentDrag() ?? getMailDrag()) || isFileDrag(event),
    onDrop,
  });

  function getStageText() {
    if (isDraggingOverDropZone) return t('attach.drag.enter');
    if (getAttachmentDrag()) return t('attach.drag.attachment.wait');
    if (getMailDrag()) return t('misctext.drag.eml.wait', { maxCount: maxDroppedMails });
    return t('attach.drag.wait');
  }

  const StageIcon = isDraggingOverDropZone ? CompleteIcon : AttachmentIcon;
  return {
    wrapperProps,
    overlay: showDropZone && !disabled && (enableFileUpload || getAttachmentDrag()) && (
      <DropZone {...dropZoneProps} $isEntered={isDraggingOverDropZone}>
        <StageIcon size={48} />
        <span>{getStageText()}</span>
      </DropZone>
    ),
    captureMailDropWaiter() {
      const { failureVersion } = scope;
      return async () => {
        while (scope.pending.size > 0) await Promise.all(scope.pending);
        return scope.failureVersion === failureVersion;
      };
    },
  };
}
