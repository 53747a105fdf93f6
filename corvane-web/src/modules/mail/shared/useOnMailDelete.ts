import { MailItemType } from 'corvane-interface';
import { useEffect, useEffectEvent } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

export interface MailRemoval {
  ids: readonly string[];
  itemType: MailItemType;
  /** Where the items are now, unless they are gone for good. */
  destFolderId?: string;
}

/** Calls back when the user deletes, reports or moves mails or conversations. */
export function useOnMailDelete(callback: ((removal: MailRemoval) => void) | undefined): void {
  const { eventBus } = useCoreSDK();
  const notify = useEffectEvent((removal: MailRemoval) => callback?.(removal));
  const isWanted = callback !== undefined;
  useEffect(() => {
    if (!isWanted) return;
    return eventBus.subscribe({
      SessionDeleteUpdate: ({ ids }) => notify({ ids, itemType: MailItemType.session }),
      MailFolderIdUpdate: ({ ids, type, destFolderId }) =>
        notify({ ids, itemType: type, destFolderId }),
    });
  }, [eventBus, isWanted]);
}
