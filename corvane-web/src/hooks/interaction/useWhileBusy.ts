import { type ReactNode, useCallback } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useUserAgent } from '../host/userAgent.ts';

const toastDelayMs = 500;

/** How many commands each toast stands for: the first to end must not take it from the others. */
const commandCounts = new Map<string, number>();

/**
 * Returns a function that tells the user that a command is in progress, should it take longer than
 * half a second. `progress` can show how far it is.
 */
export function useWhileBusy() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  return useCallback(
    async <Value>(
      actionDesc: string,
      running: Promise<Value>,
      progress?: ReactNode,
    ): Promise<Value> => {
      const content = progress ?? t('maillist.progress.operation.process', { actionDesc });
      const key = `busy-command:${progress ? crypto.randomUUID() : content}`;
      const change = (step: 1 | -1) => {
        const count = (commandCounts.get(key) ?? 0) + step;
        commandCounts.set(key, count);
        return count;
      };
      let isShown = false;
      const timer = setTimeout(() => {
        isShown = true;
        change(1);
        void message.loading({ key, content, duration: 0 });
      }, toastDelayMs);
      try {
        return await running;
      } finally {
        clearTimeout(timer);
        if (isShown && change(-1) === 0) message.destroy(key);
      }
    },
    [message, t],
  );
}
