import type { RequestClient } from 'corvane-request-routes';
import { useCoreSDK } from '#web/hooks/index.ts';
import { createAccountExtensions } from './createAccountExtensions.ts';

const extensionsByClient = new WeakMap<RequestClient, ReturnType<typeof createAccountExtensions>>();

/** Extensions cache what the service allows a user, so each account has its own instances. */
export function useAccountExtensions() {
  const { requestClient } = useCoreSDK();
  const extensions =
    extensionsByClient.get(requestClient) ?? createAccountExtensions(requestClient);
  extensionsByClient.set(requestClient, extensions);
  return extensions;
}
