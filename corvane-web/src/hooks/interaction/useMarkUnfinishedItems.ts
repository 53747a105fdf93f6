import { useCallback } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listFirstNames } from '#web/utils/strings.ts';
import { useCoreSDK } from '../host/coreSDK.tsx';
import { useUserAgent } from '../host/userAgent.ts';

/**
 * For work on several items that would stop halfway. Returns a function that takes the work's title, and
 * returns another one to call with the names of the remaining items whenever they change, and in the end
 * with none. The host asks before it quits, and the next start names what was left.
 */
export function useMarkUnfinishedItems() {
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  const { markUnfinishedWork } = useUserAgent();
  return useCallback(
    (actionDesc: string) => {
      let latestText: string | undefined;
      let release: (() => void) | undefined;
      return (remaining: readonly string[]): void => {
        const total = remaining.length;
        const names = listFirstNames(remaining);
        const interruptedText =
          total > 0 ? t('misctext.interrupted', { actionDesc, names, total }) : undefined;
        // Progress is reported many times a second.
        if (interruptedText === latestText) return;
        latestText = interruptedText;
        const releaseLast = release;
        const text = t('misctext.unfinished', { actionDesc });
        release = interruptedText
          ? markUnfinishedWork?.({ accountId, text, interruptedText })
          : undefined;
        releaseLast?.();
      };
    },
    [t, accountId, markUnfinishedWork],
  );
}
