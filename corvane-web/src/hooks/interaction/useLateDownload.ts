import { useCallback } from 'react';
import { useUserAgent } from '../host/userAgent.ts';
import { useTranslation } from '../useTranslation.ts';
import { useLateOpening } from './useLateOpening.tsx';

/**
 * For files that a request or a loaded module has to prepare. Call the returned function at the click,
 * and its result with the file: the dialog that asks where to save it would take the keys of a user who
 * has gone on, who gets a toast that offers it.
 */
export function useLateDownload() {
  const { t } = useTranslation();
  const { downloadFile } = useUserAgent();
  const startOpening = useLateOpening();
  return useCallback(() => {
    const openWhenAwaited = startOpening();
    return (accountId: string, source: string | Blob, name: string): void => {
      const open = () => void downloadFile(accountId, source, name);
      const id = typeof source === 'string' ? source : crypto.randomUUID();
      openWhenAwaited({ name, actionTitle: t('misctext.download'), id, open });
    };
  }, [t, downloadFile, startOpening]);
}
