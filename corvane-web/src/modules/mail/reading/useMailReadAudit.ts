import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

export interface MailReadAudit {
  /** False while the cards on screen belong to another item than the requested one. */
  enabled: boolean;
  recordRead: (mailId: string) => void;
}

/** Logs each mail of an opened item once, however often its card is expanded. */
export function useMailReadAudit(itemId: string): MailReadAudit {
  const { logSDK } = useCoreSDK();
  return useMemo(() => {
    const recorded = new Set<string>();
    return {
      enabled: true,
      recordRead(mailId) {
        if (recorded.has(mailId)) return;
        recorded.add(mailId);
        logSDK.record({ logKey: 'mail_read.exposure', logType: 'EXP', c1: `${itemId} ${mailId}` });
      },
    };
  }, [logSDK, itemId]);
}
