/*
 * Lists the attachments of an imported mail as cards under a line with their number and total
 * size. There are two kinds: stored files, which can be downloaded or opened through the user
 * agent, and web references, which open as links. The kind of each attachment selects its card,
 * and an empty list renders nothing.
 */
import { AttachmentBox, DownloadIcon, OpenTabIcon } from 'corvane-component';
import type { PstAttachment } from 'corvane-core-sdk/pst';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import type { Ref } from 'react';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useBodyLinkClickHandler } from '../body/index.ts';
import { FileIcon } from '../reading/attachments/FileIcon.tsx';
import { toPlainFileName } from '../reading/attachments/fileNames.ts';
import { Block, Cards, ListLabel, SummaryLine } from '../reading/attachments/listParts.ts';

interface PstAttachmentAreaProps {
  accountId: string;
  attachments: readonly PstAttachment[];
  /**
   * Passed in together with ref from the attachment summary hook; it becomes the data attribute
   * that the cards' styling can react to.
   */
  isViewAttachHighlight: boolean;
  ref: Ref<HTMLDivElement>;
}

export function PstAttachmentArea(props: PstAttachmentAreaProps) {
  const { accountId, attachments } = props;
  const { t } = useTranslation();
  // Must stay below the hook call, since hooks may not be skipped between renders.
  if (attachments.length === 0) return null;
  // Starts from 0 and adds up the sizes of both kinds: 1000, 500 and 24 bytes give 1524.
  const totalSize = attachments.reduce((sum, { size }) => sum + size, 0);
  return (
    <Block ref={props.ref} role="group" aria-label={t('mail.attachment.list')}>
      <SummaryLine>
        <ListLabel>{t('mail.attachment.count', { count: attachments.length })}</ListLabel>
        <span>{convertFileSizeToDisplayString(totalSize)}</span>
      </SummaryLine>
      <Cards data-highlighted={props.isViewAttachHighlight}>
        {attachments.map((attachment, position) =>
          attachment.kind === 'binary' ? (
            <FileCard key={attachment.uri} accountId={accountId} {...attachment} />
          ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: links can repeat, and the list never changes.
            <LinkCard key={position} {...attachment} />
          ),
        )}
      </Cards>
    </Block>
  );
}

/**
 * The card shows the file name as stored, while the download uses its plain form, both in the url
 * and as the name of the saved file.
 */
function FileCard({
  accountId,
  uri,
  fileName,
  size,
}: Extract<PstAttachment, { kind: 'binary' }> & { accountId: string }) {
  const { t } = useTranslation();
  const { downloadFile, downloadFileToTempAndOpen } = useUserAgent();
  const showError = useShowError();
  const plainName = toPlainFileName(fileName);
  const url = new URL(uri);
  // `set` replaces a name parameter that is already present and encodes the value, so a name with
  // `&` or spaces stays one parameter.
  url.searchParams.set('name', plainName);

  const save = () => downloadFile(accountId, url.href, plainName);
  async function open() {
    // Without support for opening from a temporary file, a click saves the file instead, so the
    // card still does something.
    if (!downloadFileToTempAndOpen) return save();
    const opened = await downloadFileToTempAndOpen({
      accountId,
      uri: url.href,
      fileName: plainName,
    });
    // The call returns a result object, so a failure has to be read from it to be reported.
    if (opened.isErr()) showError(opened.value, 'mail.attachment.preview.failed');
  }

  return (
    <AttachmentBox
      name={fileName}
      description={convertFileSizeToDisplayString(size)}
      fallbackIcon={<FileIcon fileName={fileName} />}
      actions={[
        {
          key: 'download',
          title: t('misctext.download'),
          icon: <DownloadIcon size={16} />,
          onClick: save,
        },
        {
          key: 'open',
          title: t('attachment.openAfterDownload'),
          icon: <OpenTabIcon size={16} />,
          onClick: open,
        },
      ]}
      onClick={open}
    />
  );
}

/**
 * The url comes from the mail, so it can be of any scheme or malformed.
 */
function LinkCard({ fileName, url }: Extract<PstAttachment, { kind: 'webReference' }>) {
  const openLink = useBodyLinkClickHandler({});
  // Just http and https urls become a target, in upper or lower case. Another scheme, such as ftp,
  // or text that can't be parsed gives null; the card then shows the raw url and has no click
  // handler. With a target, it shows the host and opens the normalized address.
  const target = /^https?:/i.test(url) ? URL.parse(url) : null;
  return (
    <AttachmentBox
      name={fileName}
      description={target?.host ?? url}
      fallbackIcon={<FileIcon fileName={fileName} />}
      onClick={target ? () => openLink(target.href) : undefined}
    />
  );
}
