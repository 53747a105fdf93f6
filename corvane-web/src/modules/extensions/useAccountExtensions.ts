import type { RequestClient } from 'corvane-request-routes';
import { useCoreSDK } from '#web/hooks/index.ts';
import { createGatewayRequest } from './createGatewayRequest.ts';
import { createQuorvelExtension } from './watermark/createQuorvelExtension.ts';

const createExtensions = (requestClient: RequestClient) => ({
  allExtensions: [createQuorvelExtension()],
  isMobile: false,
  gatewayRequest: createGatewayRequest(requestClient),
});

const extensionsByClient = new WeakMap<RequestClient, ReturnType<typeof createExtensions>>();

/** Extensions cache what the service allows a user, so each account has its own instances. */
export function useAccountExtensions() {
  const { requestClient } = useCoreSDK();
  const extensions = extensionsByClient.get(requestClient) ?? createExtensions(requestClient);
  extensionsByClient.set(requestClient, extensions);
  return extensions;
}
