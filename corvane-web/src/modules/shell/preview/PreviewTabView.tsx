import { PreviewLayer } from 'corvane-component';
import { toForwardedAttachment } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import { useCallback } from 'react';
import { buildDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import {
  convertIAttachmentToFilePreviewOption,
  resolvePreviewTitle,
  useLatePrint,
  usePreviewLayerTexts,
} from '#web/components/filePreview/index.ts';
import { ErrorResult, Result, SpinLoading } from '#web/components/index.ts';
import {
  useAccessPolicyPermissions,
  useApp,
  useAsyncResult,
  useCoreSDK,
  useCurrentTab,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import type { PreviewTabProps, TabViewProps } from '#web/service/tabs/index.ts';
import { CenteredArea } from '../layout/CenteredArea.ts';
import { loadPreviewAttachment, type PreviewAttachment } from './loadPreviewAttachment.ts';

export function PreviewTabView({
  tabProps: { attachmentSourceInfo },
}: TabViewProps<PreviewTabProps>) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const { attachmentPreview } = useAccessPolicyPermissions();
  const { result: loaded, reload } = useAsyncResult(
    useCallback(
      () => loadPreviewAttachment(sdk, attachmentSourceInfo),
      [sdk, attachmentSourceInfo],
    ),
  );
  const file = loaded?.isOk() ? loaded.value : undefined;
  useTabTitle({ iconType: 'attachment-preview', text: file?.attachment.fileName });

  if (!loaded || attachmentPreview === 'loading') return <SpinLoading />;
  if (file && attachmentPreview === 'allowed') return <AttachmentPreview file={file} />;
  return (
    <CenteredArea>
      {loaded.isErr() ? (
        <ErrorResult
          errorCode={loaded.value.code}
          errorMessage={loaded.value.message}
          traceId={loaded.value.traceId}
          reload={reload}
        />
      ) : (
        <Result
          type="noContent"
          title={t(file ? 'iam.operation.denied.tooltip' : 'shell.preview.missing')}
        />
      )}
    </CenteredArea>
  );
}

function AttachmentPreview({ file }: { file: PreviewAttachment }) {
  const { attachment, canDownload, canForward } = file;
  const { t, i18n } = useTranslation();
  const sdk = useCoreSDK();
  const { downloadFile, downloadFileToTempAndOpen } = useUserAgent();
  const showError = useShowError();
  const { forwardMailAttachments } = useApp().mail;
  const { mailPrint, mailAndAttachmentDownloadAndShare: sharing } = useAccessPolicyPermissions();
  const texts = usePreviewLayerTexts();

  const load = useCallback(async () => {
    const unsupportedMessage = t('preview.prompt.unsupported');
    return ok(
      await convertIAttachmentToFilePreviewOption(sdk, attachment, i18n.language, {
        unsupportedMessage,
      }),
    );
  }, [sdk, attachment, i18n.language, t]);
  const { data: option, isLoading, reload } = useAsyncResult(load);

  const { accountId } = sdk;
  const { attachmentId, fileName: name } = attachment;
  const startPrinting = useLatePrint({ name, option, showView: useCurrentTab().focus });
  const url =
    file.type === 'mail'
      ? buildDownloadAttachmentSchemeUri({ accountId, mailId: file.mailId, attachmentId, name })
      : attachment.downloadUrl;
  async function openMail(uri: string) {
    const opened = await downloadFileToTempAndOpen?.({ accountId, uri, fileName: name });
    if (opened?.isErr()) showError(opened.value, 'mail.attachment.preview.failed');
  }
  const canOpenMail =
    downloadFileToTempAndOpen &&
    file.type === 'mail' &&
    canDownload &&
    sharing === 'allowed' &&
    name.endsWith('.eml');
  const deniedTooltip = t('iam.operation.denied.tooltip');
  return (
    <PreviewLayer
      {...texts}
      title={resolvePreviewTitle(name)}
      option={option}
      loading={isLoading}
      loadingIndicator={<SpinLoading />}
      startPrinting={startPrinting}
      onRefresh={reload}
      onDownload={canDownload && url ? () => downloadFile(accountId, url, name) : undefined}
      onPreviewEml={canOpenMail && url ? () => openMail(url) : undefined}
      onForward={
        canForward && forwardMailAttachments
          ? () => forwardMailAttachments([toForwardedAttachment(attachment)])
          : undefined
      }
      downloadShareDisabled={sharing !== 'allowed'}
      downloadShareDisabledTooltip={sharing === 'denied' ? deniedTooltip : undefined}
      hidePrintButton={!canDownload}
      disableSelectionAndContextMenu={!canDownload}
      printDisabled={mailPrint !== 'allowed'}
      printDisabledTooltip={mailPrint === 'denied' ? deniedTooltip : undefined}
    />
  );
}
