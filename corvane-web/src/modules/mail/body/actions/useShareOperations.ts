import type { EitherResult } from 'corvane-err-utils';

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

/** The core SDK has no calendar or people area yet, so share buttons report themselves unavailable. */
export function useShareOperations(): ShareOperations {
  return {};
}
