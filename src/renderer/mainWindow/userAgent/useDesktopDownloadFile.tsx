import { GlobalErrCode, isNetworkFailure } from 'corvane-err-utils';
import { useCallback } from 'react';
import { styled } from 'styled-components';
import { callBridge } from '#common/bridge/callBridge.ts';
import { ErrorMessage, TextStyleButton } from '#web/components/index.ts';
import type { UserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { browserDownloadFileApi } from '#web/modules/shell/index.ts';
import { mailCryptoFailureTexts } from '#web/service/mailCrypto/failureTexts.ts';
import { norvo } from '../../norvo.ts';
import { showWhenSlow } from './showWhenSlow.ts';

const CancelButton = styled(TextStyleButton)`
  margin-inline-start: 12px;
  color: ${({ theme }) => theme.colorLinkPrimary};
`;

/** Saves what the page already holds by itself, and everything else through the main process. */
export function useDesktopDownloadFile(message: UserAgent['message']): UserAgent['downloadFile'] {
  const { t } = useTranslation();

  return useCallback(
    async (accountId, source, fileName, onSuccess) => {
      if (typeof source !== 'string' || /^(data|blob):/i.test(source)) {
        return browserDownloadFileApi(source, fileName);
      }
      const key = crypto.randomUUID();
      let stopWaiting: (() => void) | undefined;
      const unsubscribe = norvo.downloadFile.on('started', (_event, { downloadId, filename }) => {
        if (downloadId !== key) return;
        function cancel() {
          void norvo.downloadFile.cancel(key);
          message.destroy(key);
        }
        const content = (
          <>
            {t('mail.attachment.download.running', { filename })}
            <CancelButton onClick={cancel}>{t('misctext.cancel')}</CancelButton>
          </>
        );
        stopWaiting = showWhenSlow(message, { key, content });
      });
      const saved = await callBridge(
        norvo.downloadFile.downloadAttachment(accountId, source, fileName, key),
      );
      unsubscribe();
      stopWaiting?.();
      if (saved.isOk()) {
        const { filename, downloadedFilePath } = saved.value;
        if (downloadedFilePath) onSuccess?.({ filePath: downloadedFilePath });
        const content = t('mail.attachment.download.success', { filename });
        return void message.success({ key, content });
      }

      const error = saved.value;
      if (error.code === GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE) {
        return message.destroy(key);
      }
      const filename = ('filename' in error && error.filename) || fileName || '';
      const isUnreachable =
        isNetworkFailure(error.code) || error.code === GlobalErrCode.DOWNLOAD_FILE_REQUEST_ERROR;
      const failed = t('mail.attachment.download.failed', { filename });
      const cryptoFailure = mailCryptoFailureTexts[error.code];
      const text = cryptoFailure ? `${failed}. ${t(cryptoFailure.key)}` : error.message || failed;
      const content = isUnreachable ? (
        t('mail.attachment.download.unreachable', { filename })
      ) : (
        <ErrorMessage code={error.code} message={text} t={t} />
      );
      void message.error({ key, content });
    },
    [message, t],
  );
}
