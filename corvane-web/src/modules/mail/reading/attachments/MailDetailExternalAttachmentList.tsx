/*
 * Splits the attachments by `appId` into sections and asks the matching entry of
 * `externalAttachmentApi` for the label, tag and click handlers. Files of an application without
 * an entry are still listed, under a general label, but do nothing when clicked. Permissions are
 * applied here by leaving out handlers, so the extension needn't know them.
 */
import { AttachmentBox, DownloadIcon } from 'corvane-component';
import type { ExternalAttachment } from 'corvane-core-sdk';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { Fragment } from 'react';
import { useAccessPolicyPermissions, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { FileIcon } from './FileIcon.tsx';
import { Cards, ListLabel, SummaryLine } from './listParts.ts';

/** Files of integrated applications, by application. Opening one is its extension's job. */
export function MailDetailExternalAttachmentList({
  attachments,
  isViewAttachHighlight,
  canDownload,
}: {
  attachments: readonly ExternalAttachment[];
  isViewAttachHighlight?: boolean;
  canDownload: boolean;
}) {
  const { t } = useTranslation();
  const { externalAttachmentApi } = useFeatureSet();
  const canPreview = useAccessPolicyPermissions().attachmentPreview === 'allowed';
  const download = {
    key: 'download',
    title: t('misctext.download'),
    icon: <DownloadIcon size={16} />,
  };

  // The sections follow the first file of each application: files of a, b and a give a with two
  // files, then b with one.
  return [...Map.groupBy(attachments, ({ appId }) => appId)].map(([appId, files]) => {
    const render = externalAttachmentApi?.find((api) => api.appId === appId)?.render;
    return (
      <Fragment key={appId}>
        <SummaryLine>
          <ListLabel>{render?.getListLabel() ?? t('mail.attachment.external')}</ListLabel>
        </SummaryLine>
        <Cards data-highlighted={isViewAttachHighlight}>
          {files.map((file) => {
            // This runs while rendering, so an extension should do its work in the returned
            // handlers and not in `onAccess` itself.
            const access = render?.onAccess(file);
            const onDownload = canDownload ? access?.onDownload : undefined;
            // `onDownload` has already passed its own check, so the fallback can't get round a
            // denial: with only previews denied a click downloads, with both denied it does
            // nothing.
            const onOpen = (canPreview ? access?.onPreview : undefined) ?? onDownload;
            return (
              <AttachmentBox
                key={file.id}
                name={file.filename}
                description={
                  <>
                    {convertFileSizeToDisplayString(file.size)} {render?.getTag?.(file)}
                  </>
                }
                fallbackIcon={<FileIcon fileName={file.filename} />}
                actions={onDownload && [{ ...download, onClick: onDownload }]}
                onClick={() => onOpen?.()}
              />
            );
          })}
        </Cards>
      </Fragment>
    );
  });
}
