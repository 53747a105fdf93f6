import { useUnescapedTFunction } from 'corvane-component';
import { GlobalErrCode } from 'corvane-err-utils';
import { useCallback } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import { ErrorMessage } from '#web/components/index.ts';
import type { UserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { browserDownloadFileApi } from '#web/modules/shell/index.ts';
import { norvo } from '../../norvo.ts';

/** Saves what the page already holds by itself, and everything else through the main process. */
export function useDesktopDownloadFile(message: UserAgent['message']): UserAgent['downloadFile'] {
  const t = useUnescapedTFunction(useTranslation().t);

  return useCallback(
    async (accountId, source, fileName, onSuccess) => {
      if (typeof source !== 'string' || /^(data|blob):/i.test(source)) {
        return browserDownloadFileApi(source, fileName);
      }
      const saved = await callBridge(
        norvo.downloadFile.downloadAttachment(accountId, source, fileName),
      );
      if (saved.isOk()) {
        const { filename, downloadedFilePath } = saved.value;
        if (downloadedFilePath) onSuccess?.({ filePath: downloadedFilePath });
        return void message.success(t('mail.attachment.download.success', { filename }));
      }

      const error = saved.value;
      if (error.code === GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE) return;
      const filename = ('filename' in error && error.filename) || fileName || '';
      const text = t('mail.attachment.download.failed', { filename });
      void message.error(<ErrorMessage code={error.code} message={text} t={t} />);
    },
    [message, t],
  );
}
