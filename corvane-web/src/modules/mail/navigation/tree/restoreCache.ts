import { useState } from 'react';

export interface ExpansionSlot {
  read: (keyNamespace: string) => ReadonlySet<string> | undefined;
  write: (keyNamespace: string, expandedKeys: ReadonlySet<string>) => void;
}

/** What each mailbox's tree had expanded, for when that tree is mounted again. */
export const createMailNavRestoreCache = () => ({
  expansionByBucket: new Map<string, ReadonlySet<string>>(),
  slotsByBucket: new Map<string | undefined, ExpansionSlot>(),
});

export type MailNavRestoreCache = ReturnType<typeof createMailNavRestoreCache>;

export const useMailNavRestoreCache = () => useState(createMailNavRestoreCache)[0];

/** Returns the same slot for every call with the same bucket, which is a mailbox's account id. */
export function bindExpansionSlot(
  { expansionByBucket, slotsByBucket }: MailNavRestoreCache,
  bucketId: string | undefined,
): ExpansionSlot {
  const toEntryKey = (keyNamespace: string) => `${keyNamespace}:${bucketId ?? ''}`;
  const slot = slotsByBucket.get(bucketId) ?? {
    read: (keyNamespace) => expansionByBucket.get(toEntryKey(keyNamespace)),
    write: (keyNamespace, keys) => void expansionByBucket.set(toEntryKey(keyNamespace), keys),
  };
  slotsByBucket.set(bucketId, slot);
  return slot;
}
