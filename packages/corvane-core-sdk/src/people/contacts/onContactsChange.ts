import type { SdkDeps } from '../../base/sdkDeps.ts';

/** Listens for saved, imported and removed contacts. Returns an unsubscribe function. */
export function onContactsChange({ globalEventBus }: SdkDeps, listener: () => void): () => void {
  return globalEventBus.subscribe({
    ContactListRefresh: listener,
    ContactListItemsRemove: listener,
    ContactsImport: listener,
  });
}
