import type { EitherResult } from 'corvane-err-utils';
import DataLoader from 'dataloader';
import type { ApiGatewayHttpClient } from './apiGatewayHttpClient.ts';
import { gatewayBatchSize, getCorVaneGatewayBatchRequest } from './gatewayBatchRequest.ts';
import type { IRequestError } from './requestError.ts';

type LookupResult = EitherResult<unknown, IRequestError>;

interface LookupDependencies {
  apiGatewayHttpClient: Pick<ApiGatewayHttpClient, 'post'>;
}

/**
 * Looks up how a user is shown, by email address; look-ups that arrive close together travel as
 * one.
 */
export function createGetDisplayInfoBatchRequest({ apiGatewayHttpClient }: LookupDependencies) {
  const look = gatherLookups(
    apiGatewayHttpClient,
    100,
    (email) => `/v2/me/displayInfoOf?otherEmail=${encodeURIComponent(email)}`,
  );
  return { request: ({ email }: { email: string }) => look(email) };
}

/** Looks up where an IP address lies; look-ups that arrive close together travel as one. */
export function createGetLocationByIpBatchRequest({ apiGatewayHttpClient }: LookupDependencies) {
  const look = gatherLookups(
    apiGatewayHttpClient,
    250,
    // The gateway takes the colons of an IP address as they are.
    (ip) => `/v2/geolocation/ip?ipAddress=${encodeURIComponent(ip).replaceAll('%3A', ':')}`,
  );
  return { request: (ip: string) => look(ip) };
}

/** Gathers the keys that arrive within the wait into batches with one sub-request for each. */
function gatherLookups(
  client: Pick<ApiGatewayHttpClient, 'post'>,
  waitMs: number,
  urlOf: (key: string) => string,
): (key: string) => Promise<LookupResult> {
  const sendBatch = getCorVaneGatewayBatchRequest(client);
  const loader = new DataLoader<string, LookupResult>(
    async (keys) => {
      // The cache only merges equal keys that wait for the same batch.
      loader.clearAll();
      const requests = keys.map((key) => ({ method: 'GET', url: urlOf(key.toWellFormed()) }));
      const batch = await sendBatch('v2/$batch', requests);
      return batch.isErr() ? keys.map(() => batch) : batch.value;
    },
    { maxBatchSize: gatewayBatchSize, batchScheduleFn: (send) => setTimeout(send, waitMs) },
  );
  return (key) => loader.load(key);
}
