import { useCallback } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useUserAgent } from '../host/userAgent.ts';

const toastKey = 'busy-command';
const toastDelayMs = 500;

/**
 * Returns a function that tells the user that a command is in progress, should it take longer than
 * half a second.
 */
export function useWhileBusy() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  return useCallback(
    async <Value>(actionDesc: string, running: Promise<Value>): Promise<Value> => {
      const content = t('maillist.progress.operation.process', { actionDesc });
      const timer = setTimeout(
        () => void message.loading({ key: toastKey, content, duration: 0 }),
        toastDelayMs,
      );
      try {
        return await running;
      } finally {
        clearTimeout(timer);
        message.destroy(toastKey);
      }
    },
    [message, t],
  );
}
