import { useEffect, useState } from 'react';
import { useCoreSDK, useUserSetting } from '#web/hooks/index.ts';

/** Fetches a mail's stable MIME id. Never returns that of a mail that was requested earlier. */
export function useStableMimeId({ mailId, skip = false }: { mailId?: string; skip?: boolean }) {
  const { mailSDK } = useCoreSDK();
  const loginEmail = useUserSetting('loginEmail');
  const requestedId = skip || !loginEmail ? undefined : mailId;
  const [loaded, setLoaded] = useState<{ key: string; stableMimeId: string }>();
  const key = `${loginEmail}/${requestedId}`;

  useEffect(() => {
    if (!requestedId) return;
    let isLatest = true;
    void mailSDK.getMailStableMimeId({ mailId: requestedId }).then((result) => {
      if (isLatest && result.isOk()) setLoaded({ key, stableMimeId: result.value });
    });
    return () => {
      isLatest = false;
    };
  }, [mailSDK, requestedId, key]);

  return loaded?.key === key ? loaded.stableMimeId : undefined;
}
