import { useMemo } from 'react';
import { useAsyncResult, useCoreSDK, useUserSetting } from '#web/hooks/index.ts';

/** Fetches a mail's stable MIME id. Never returns that of a mail that was requested earlier. */
export function useStableMimeId({ mailId, skip = false }: { mailId?: string; skip?: boolean }) {
  const { mailSDK } = useCoreSDK();
  const loginEmail = useUserSetting('loginEmail');
  const requestedId = skip || !loginEmail ? undefined : mailId;
  const load = useMemo(
    () => requestedId && (() => mailSDK.getMailStableMimeId({ mailId: requestedId })),
    [mailSDK, requestedId],
  );
  return useAsyncResult(load || undefined).data;
}
