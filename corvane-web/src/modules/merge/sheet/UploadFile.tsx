/*
 * Takes a sheet by drop or by file dialog, uploads it and reports each stage to the parent, which
 * owns that state and passes it back for the text shown here. A version ticket ties each report to
 * its upload, so a newer upload or an unmount silences the older one. The sample download is
 * independent of this and builds a workbook that holds just the header row.
 */
import type { MailMergeSheet } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { VersionMutex } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { CorVaneButton } from '#web/components/index.ts';
import { useCoreSDK, useLateDownload, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { selectFiles } from '#web/utils/index.ts';
import { FileDropArea } from '../dialogs/FileDropArea.tsx';
import { listFileNames } from './mergeSheet.ts';
import { buildXlsx, loadXlsx } from './xlsx.ts';

/**
 * `uploadState` decides what else is there: a failed upload still has the service's reading of the
 * sheet, and a successful one surely has a file id.
 */
export type UploadInfo = { file: File } & (
  | { uploadState: 'uploading' | 'retry'; result?: undefined }
  | { uploadState: 'failed'; result: MailMergeSheet }
  | { uploadState: 'success'; result: MailMergeSheet & { fileId: string } }
);

const sampleColumns = [
  'name',
  'dept',
  'position',
  'month',
  'salary.standard',
  'attendance.days',
  'attendance.salary',
] as const;

/** Uploads a sheet. Only the latest upload is reported, and none after it has unmounted. */
export function UploadFile({
  variables,
  attachmentColumnName,
  hasFiles,
  uploadInfo,
  onChangeUploadInfo,
}: {
  variables: string[];
  attachmentColumnName: string;
  /** Whether the sheet must name personal files. */
  hasFiles: boolean;
  uploadInfo: UploadInfo | undefined;
  onChangeUploadInfo: (info: UploadInfo) => void;
}) {
  const { t } = useTranslation();
  const { accountId, mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const startDownload = useLateDownload();
  const showError = useShowError();
  const rcptColumnName = t('mail.merge.recipient.mail.address');
  const [uploads] = useState(() => new VersionMutex());
  // Moving the version on at unmount expires the ticket of a running upload.
  useEffect(() => () => void uploads.update(), [uploads]);

  async function downloadSample() {
    // Called before the first await, while the click is still being handled; the finished file is
    // handed over later.
    const downloadWhenAwaited = startDownload();
    const xlsx = await loadXlsx();
    if (xlsx.isErr()) return showError(xlsx.value, 'misctext.download.fail');
    // The recipient column comes first, and the attachment column is added only if personal files
    // are wanted, in line with what the upload will ask for.
    const header = [
      rcptColumnName,
      ...sampleColumns.map((column) => t(`mail.merge.template.column.${column}`)),
      ...(hasFiles ? [attachmentColumnName] : []),
    ];
    const file = buildXlsx(xlsx.value, [header], `${t('mail.merge.sample.xlsx')}.xlsx`);
    downloadWhenAwaited(accountId, file, file.name);
  }

  // Just the first file counts, and an empty choice does nothing.
  async function handleUploadFile([file]: File[]) {
    if (!file) return;
    const ticket = uploads.update();
    onChangeUploadInfo({ uploadState: 'uploading', file });
    const upload = (columnName?: string) =>
      mailSDK.mailMergeUploadFile(file, rcptColumnName, variables, columnName);
    let response = await upload(hasFiles ? attachmentColumnName : undefined);
    // Whoever names files wants them to be sent, which the service has to know.
    const fileNames = response.isOk() ? listFileNames(response.value, attachmentColumnName) : [];
    // If the box is not ticked but the sheet names files, the same file is uploaded once more with
    // the attachment column. The second response replaces the first, so its errors and file id are
    // the ones that count.
    if (fileNames.length > 0 && !hasFiles) response = await upload(attachmentColumnName);
    // Checked after both uploads and before any report, so an outdated upload shows neither a
    // result nor an error.
    if (ticket.isExpired()) return;
    if (response.isErr()) {
      onChangeUploadInfo({ uploadState: 'retry', file });
      return showError(response.value, 'misctext.upload.failed');
    }
    const result = response.value;
    const { fileId, errors } = result;
    // The request worked but the service objects to the sheet. The result goes along so that the
    // parent can show the errors and the affected rows.
    if (errors?.length) return onChangeUploadInfo({ uploadState: 'failed', result, file });
    if (!fileId) {
      onChangeUploadInfo({ uploadState: 'retry', file });
      const code = GlobalErrCode.MAIL_MERGE_UPLOAD_FILE_ID_MISSING;
      return showError({ code, reason: 'The response has no file id.' }, 'misctext.upload.failed');
    }
    // The id is set again because the check above proved it present, which the type of a success
    // demands.
    onChangeUploadInfo({ uploadState: 'success', result: { ...result, fileId }, file });
    void message.success(t('misctext.upload.success'));
  }

  const state = uploadInfo?.uploadState ?? 'idle';
  return (
    <FileDropArea
      text={t(`mail.merge.sheet.state.${state}`, { name: uploadInfo?.file.name })}
      onFiles={handleUploadFile}
    >
      <CorVaneButton
        onClick={() =>
          selectFiles({ multiple: false, accept: ['xlsx', 'csv'] }).then(handleUploadFile)
        }
      >
        {t('mail.merge.sheet.choose')}
      </CorVaneButton>
      <CorVaneButton type="text" onClick={downloadSample}>
        {t('mail.merge.sample.download')}
      </CorVaneButton>
    </FileDropArea>
  );
}
