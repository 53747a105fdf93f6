/*
 * Builds the extensions of one account together with a gateway that sends through that account's
 * request client.
 */
import type { RequestClient } from 'corvane-request-routes';
import { createGatewayRequest } from './createGatewayRequest.ts';
import { createQuorvelExtension } from './watermark/createQuorvelExtension.ts';

export const createAccountExtensions = (requestClient: RequestClient) => ({
  allExtensions: [createQuorvelExtension()],
  isMobile: false,
  gatewayRequest: createGatewayRequest(requestClient),
});
