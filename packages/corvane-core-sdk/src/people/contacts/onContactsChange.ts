import { createCountDown } from 'corvane-utils';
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

/** Calls the listener only when the service's responses reflect the latest of these changes. */
export function onContactsSettled(deps: SdkDeps, listener: () => void): () => void {
  const countDown = createCountDown();
  const unsubscribe = onContactsChange(deps, () => countDown.start(serviceLagMs, listener));
  return () => {
    countDown.stop();
    unsubscribe();
  };
}
