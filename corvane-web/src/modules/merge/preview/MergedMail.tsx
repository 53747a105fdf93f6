/*
 * Loads the merged mail of one row and shows its subject, recipient, attachments and body. Until a
 * result is there a loading list stands in, and a failed load shows an error that can be retried.
 * A click on an attachment goes through `preview`, which describes where the file is and opens the
 * file preview, whose node is rendered after the body.
 */
import { MailAttachmentType } from 'corvane-core-sdk';
import type { MailMergeFile } from 'corvane-request-routes';
import { useCallback } from 'react';
import { styled } from 'styled-components';
import {
  convertIAttachmentToFilePreviewOption,
  resolvePreviewTitle,
  useFilePreview,
} from '#web/components/filePreview/index.ts';
import { Banner, ErrorMessage, ErrorResult, ListLoading } from '#web/components/index.ts';
import {
  useAccessPolicyPermissions,
  useAppLanguage,
  useAsyncResult,
  useCoreSDK,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { loadMailReadingViews } from '#web/modules/mail/index.ts';
import { loadMergedMail } from './loadMergedMail.ts';
import { MailMergePreviewAttachmentList } from './MailMergePreviewAttachmentList.tsx';

/**
 * Awaited at the top level, so modules that import this one wait for it and `MailBody` is ready at
 * the first render.
 */
const { MailBody } = await loadMailReadingViews();

const Subject = styled.h2`
  margin: 0 0 4px;
  font-size: ${({ theme }) => theme.fontSizeL};
  font-weight: 600;
  overflow-wrap: anywhere;
`;

const Recipient = styled.div`
  margin-bottom: 8px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 13px;
`;

/** The mail of one row, as the service would send it. */
export function MergedMail({
  fileId,
  draftMailId,
  rowIndex,
  recipient,
}: {
  fileId: string;
  draftMailId: string;
  rowIndex: number;
  recipient: string;
}) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const language = useAppLanguage().current.language.key;
  const { attachmentPreview } = useAccessPolicyPermissions();
  const { show, previewNode } = useFilePreview({});
  // The callback keeps its identity between renders until the client or a field of the request
  // changes.
  const { result: mail, reload } = useAsyncResult(
    useCallback(
      () => loadMergedMail(sdk, { fileId, draftMailId, rowIndex }),
      [sdk, fileId, draftMailId, rowIndex],
    ),
  );

  // The name serves as both the key of the entry and the focused key, so the two must stay equal
  // for the entry to be the one in focus.
  function preview({ name, path, attachmentId = '' }: MailMergeFile & { name: string }) {
    const file = { filename: name, size: 0 };
    const inDraft = { attachmentId, objectId: draftMailId, objectType: 'mail', owner: '' };
    // A file with a path is read as a temporary upload from that path. Without one it is addressed
    // by its attachment id within the draft mail.
    const attachment = path
      ? { ...file, type: MailAttachmentType.TemporaryNormalAttachment, tempUrl: path }
      : { ...file, type: MailAttachmentType.ForwardedNormalAttachment, ...inDraft };
    const texts = { unsupportedMessage: t('preview.prompt.unsupported') };
    // Passed as a function, so nothing is converted while the entry is being built.
    const option = () => convertIAttachmentToFilePreviewOption(sdk, attachment, language, texts);
    show({
      focusedKey: name,
      entries: [{ uniqueKey: name, title: resolvePreviewTitle(name), option }],
    });
  }

  // The early returns stay below all the hooks, because React needs the same hooks to run on every
  // render.
  if (!mail) return <ListLoading rows={3} />;
  if (mail.isErr()) {
    const { code, message, traceId } = mail.value;
    return (
      <ErrorResult
        errorCode={code}
        errorMessage={message || undefined}
        traceId={traceId}
        reload={reload}
      />
    );
  }
  // An image error doesn't replace the mail: it adds a warning above the body, and the rest is
  // shown as usual.
  const { subject, body, attachments, imageError } = mail.value;
  return (
    <>
      <Subject>{subject || t('misctext.subject.none')}</Subject>
      <Recipient>
        {t('label.colon.to')} {recipient}
      </Recipient>
      <MailMergePreviewAttachmentList
        attachments={attachments}
        isDisabled={attachmentPreview !== 'allowed'}
        disabledReason={
          attachmentPreview === 'denied' ? t('iam.operation.denied.tooltip') : undefined
        }
        onPreview={preview}
      />
      {imageError && (
        <Banner
          type="warning"
          message={
            <ErrorMessage message={t('mail.merge.preview.images')} code={imageError.code} t={t} />
          }
        />
      )}
      <MailBody body={body} isHtml />
      {previewNode}
    </>
  );
}
