import { type EitherResult, ok } from 'corvane-err-utils';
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
  /** How to open each file that is on its way, as the latest click on it wants. */
  const openings = useRef(new Map<string, ReturnType<typeof startOpening>>());
  const startOpening = useLateOpeningWith(message);
  return useCallback(
    async ({ accountId, uri, fileName: filename }) => {
      const openWhenAwaited = startOpening();
      const key = crypto.randomUUID();
      openings.current.set(uri, openWhenAwaited);
      const content = t('mail.attachment.preview.running', { filename });
      const stopWaiting = showWhenSlow(message, { key, content });
      const prepared = await callBridge(norvo.preview.prepareLocalFile(accountId, uri));
      stopWaiting();
      message.destroy(key);
      const latest = openings.current.get(uri);
      // The download of an earlier click may still arrive.
      if (prepared.isErr()) return prepared;
      openings.current.delete(uri);
      // An impatient user has clicked more than once, and the download of another click was faster.
      if (!latest) return ok();
      function reportFailure(opened: EitherResult<undefined>) {
        if (opened.isErr()) void message.error(t('mail.attachment.preview.failed'));
      }
      let isOffered = false;
      let opening: Promise<EitherResult<undefined>> | undefined;
      function open() {
        opening = callBridge(norvo.preview.previewLocalFile(accountId, uri));
        if (isOffered) void opening.then(reportFailure);
      }
      latest({ name: filename, actionTitle: t('notification.label.open'), id: uri, open });
      // Whoever closes the toast can click the file again.
      isOffered = !opening;
      return opening ?? ok();
    },
    [message, t, startOpening],
  );
}
