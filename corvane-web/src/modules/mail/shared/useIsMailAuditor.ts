import { useEffect } from 'react';
import { useCoreSDK, useIsOffline, useLocalState } from '#web/hooks/index.ts';

/** Leaves the start of the window to the list. */
const checkDelayMs = 500;

/** Whether the current account reviews held mail. Remembered, so that its entry is there at once. */
export function useIsMailAuditor(): boolean {
  const { accountId, mailSDK } = useCoreSDK();
  const isOffline = useIsOffline();
  const { value = false, setValue } = useLocalState(`mail-auditor:${accountId}`);

  useEffect(() => {
    if (isOffline) return;
    const timer = setTimeout(async () => {
      const result = await mailSDK.isMailAuditor();
      if (result.isOk()) setValue(result.value);
    }, checkDelayMs);
    return () => clearTimeout(timer);
  }, [isOffline, mailSDK, setValue]);
  return value;
}
