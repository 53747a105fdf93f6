import type { SdkDeps } from '../../base/sdkDeps.ts';

/** What the service says of a single contact lags behind a change by up to this long. */
export const serviceLagMs = 1000;

/** Listens for saved, imported and removed contacts. Returns an unsubscribe function. */
export function onContactsChange({ globalEventBus }: SdkDeps, listener: () => void): () => void {
  return globalEventBus.subscribe({
    ContactListRefresh: listener,
    ContactListItemsRemove: listener,
    ContactsImport: listener,
  });
}
