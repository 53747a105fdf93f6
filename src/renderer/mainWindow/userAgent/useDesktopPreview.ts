import { ok } from 'corvane-err-utils';
import { useCallback, useRef } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import { type UserAgent, useLateOpeningWith } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { showWhenSlow } from './showWhenSlow.ts';

/**
 * Opens attachments with the system's programs, whose windows cover what the user does: for somebody who
 * has gone on by the time the file is there, a toast offers it.
 */
export function useDesktopPreview(
  message: UserAgent['message'],
): NonNullable<UserAgent['downloadFileToTempAndOpen']> {
  const { t } = useTranslation();
  const latestKeys = useRef(new Map<string, string>());
  const startOpening = useLateOpeningWith(message);
  return useCallback(
    async ({ accountId, uri, fileName: filename }) => {
      const openWhenAwaited = startOpening();
      const key = crypto.randomUUID();
      latestKeys.current.set(uri, key);
      const content = t('mail.attachment.preview.running', { filename });
      const stopWaiting = showWhenSlow(message, { key, content });
      const prepared = await callBridge(norvo.preview.prepareLocalFile(accountId, uri));
      stopWaiting();
      message.destroy(key);
      if (prepared.isErr()) return prepared;
      // An impatient user has clicked again.
      if (latestKeys.current.get(uri) !== key) return ok();
      latestKeys.current.delete(uri);
      return new Promise((resolve) => {
        const open = () => resolve(callBridge(norvo.preview.previewLocalFile(accountId, uri)));
        openWhenAwaited({ name: filename, actionTitle: t('notification.label.open'), open });
      });
    },
    [message, t, startOpening],
  );
}
