import { toForwardedAttachment } from 'corvane-core-sdk';
import type { ClipboardEvent } from 'react';
import { useAttachmentUploadPermissions, useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isCopiedBitmap } from '#web/modules/editor/index.ts';
import { getCopiedAttachment } from '#web/modules/mail/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { createShowTemplate } from '../templates/createShowTemplate.ts';
import type { TemplateContext } from '../templates/useTemplateContext.ts';
import type { BodyLink } from './createBodyLink.ts';

/** Pictures without those that come beside copied text, such as the one of a spreadsheet's cells. */
function findCopiedPictures(clipboard: DataTransfer): File[] {
  const pictures = [...clipboard.files].filter(({ type }) => type.startsWith('image/'));
  const ownFiles = pictures.filter((file) => !isCopiedBitmap(file));
  if (ownFiles.length > 0) return ownFiles;
  return clipboard.getData('text/plain') ? [] : pictures;
}

/** What a compose page gives its body editor: paste handling, the placeholder and templates. */
export function useComposeEditor({
  composer,
  body,
  templates,
}: {
  composer: Composer;
  body: BodyLink;
  templates: TemplateContext | undefined;
}) {
  const { t } = useTranslation();
  const { accountId, accountEndpoint, mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { normalAttachmentUploadPermission } = useAttachmentUploadPermissions();

  /** Takes a paste that carries an attachment which was copied from a mail. */
  function pasteCopiedAttachment(event: ClipboardEvent): boolean {
    const copied = getCopiedAttachment(event.clipboardData);
    if (!copied) return false;
    event.preventDefault();
    event.stopPropagation();
    if (copied.source.accountId === accountId) {
      composer.appendUploadedAttachments([toForwardedAttachment(copied.attachment)]);
    } else {
      void message.warning(t('compose.paste.other.account'));
    }
    return true;
  }

  const showTemplate =
    templates &&
    createShowTemplate({
      templates,
      composer,
      apiOrigin: accountEndpoint.apiOrigin,
      writeBody: body.flush,
      listMailIds: () => mailSDK.getDraftSessionService().listDraftMailIds(composer.composeId),
    });

  return {
    placeholder: t('compose.body.placeholder'),

    /** Attaches pasted files. Images are left to an editor that inserts them inline. */
    onPaste(event: ClipboardEvent): void {
      if (pasteCopiedAttachment(event)) return;
      const files = [...event.clipboardData.files];
      const documents = files.filter(({ type }) => !type.startsWith('image/'));
      const isPlainText = composer.value.mailData.body.contentType === 'text';
      const pictures = isPlainText ? findCopiedPictures(event.clipboardData) : [];
      const attached = [...documents, ...pictures];
      if (attached.length === 0) return;
      event.preventDefault();
      // The editor pastes by itself, and would insert the files' names.
      if (documents.length === files.length) event.stopPropagation();
      if (normalAttachmentUploadPermission === 'feature-disabled') return;
      for (const file of attached) composer.appendAttachment(file);
    },

    onShow:
      showTemplate &&
      ((request: Parameters<typeof showTemplate>[0]) => {
        const isViewing = request.initialContentType === 'viewAll';
        // Templates lie open at the service.
        if (composer.value.mailData.endToEndEncrypted && !isViewing) {
          return void message.warning(t('compose.encryption.template'));
        }
        return showTemplate(request);
      }),
  };
}
