import type { EitherResult } from 'corvane-err-utils';
import { useCoreSDK } from '#web/hooks/index.ts';

export interface ShareOperations {
  acceptFolderShare?: (share: {
    owner: string;
    folderId: string;
    color: string;
    selected: boolean;
  }) => Promise<EitherResult<unknown>>;
  acceptContactFoldeShare?: (share: {
    owner: string;
    storageTagId: string;
  }) => Promise<EitherResult<{ id: string; name: string }>>;
}

export function useShareOperations(): ShareOperations {
  const { calendarSDK, peopleSDK } = useCoreSDK();
  return {
    acceptFolderShare: (share) => calendarSDK.getCalendarFolderRM().acceptFolderShare(share),
    acceptContactFoldeShare: peopleSDK.acceptContactFoldeShare,
  };
}
