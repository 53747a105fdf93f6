import { useCallback } from 'react';
import {
  useAsyncResult,
  useCoreSDK,
  useFeatureSet,
  useIsOrgDirectoryEnable,
} from '#web/hooks/index.ts';

const MS_30_DAYS = 1000 * 60 * 60 * 24 * 30;

/** The service keeps a mail's send status for 30 days. */
export const isSendStatusOutdated = (timestamp: number) => Date.now() - timestamp > MS_30_DAYS;

/** Undefined while loading, and when there is nothing to fetch. */
export function useMailSendStatus({ mailId, timestamp }: { mailId: string; timestamp: number }) {
  const { mailSDK } = useCoreSDK();
  const { showMailTracking } = useFeatureSet();
  const hasDirectory = useIsOrgDirectoryEnable();
  const isDue = Boolean(
    showMailTracking && hasDirectory && mailId && !isSendStatusOutdated(timestamp),
  );
  const load = useCallback(async () => {
    const stableId = await mailSDK.getMailStableMimeId({ mailId });
    return stableId.isErr() ? stableId : mailSDK.getMailSendStatus({ id: stableId.value });
  }, [mailId, mailSDK]);
  return useAsyncResult(isDue ? load : undefined).result;
}
