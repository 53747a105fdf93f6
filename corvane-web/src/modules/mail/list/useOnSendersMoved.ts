import type { MailListQueryParams } from 'corvane-core-sdk';
import { useEffect, useEffectEvent } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { getAddressDomain, getSenderAddresses } from '../commands/actionTarget.ts';
import { getItemId, type ListItem } from './data/listItems.ts';

/**
 * Calls back with the listed items that the service is about to move out of the folder because of
 * their senders. It does so in its own time, and the items get new ids.
 */
export function useOnSendersMoved(
  items: readonly ListItem[],
  { folderId }: MailListQueryParams,
  callback: (ids: string[]) => void,
): void {
  const { eventBus } = useCoreSDK();
  const notify = useEffectEvent((addresses: readonly string[], domains: readonly string[]) => {
    const isMoved = (address: string) =>
      addresses.includes(address) || domains.includes(getAddressDomain(address) ?? '');
    const moved = items.filter((item) => getSenderAddresses(item).some(isMoved));
    if (moved.length > 0) callback(moved.map(getItemId));
  });
  useEffect(
    () =>
      eventBus.subscribe({
        CreateAsyncMoveMailsTask({ conditions: { fromAddresses, fromDomains, folderIds } }) {
          if (folderId && folderIds.includes(folderId)) notify(fromAddresses, fromDomains);
        },
      }),
    [eventBus, folderId],
  );
}
