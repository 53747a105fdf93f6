import { useCallback } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import type { UserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { showWhenSlow } from './showWhenSlow.ts';

/** Opens attachments with the system's programs. */
export function useDesktopPreview(
  message: UserAgent['message'],
): NonNullable<UserAgent['downloadFileToTempAndOpen']> {
  const { t } = useTranslation();
  return useCallback(
    async ({ accountId, uri, fileName: filename }) => {
      const key = crypto.randomUUID();
      const content = t('mail.attachment.preview.running', { filename });
      const stopWaiting = showWhenSlow(message, { key, content });
      const opened = await callBridge(norvo.preview.previewLocalFile(accountId, uri));
      stopWaiting();
      message.destroy(key);
      return opened;
    },
    [message, t],
  );
}
