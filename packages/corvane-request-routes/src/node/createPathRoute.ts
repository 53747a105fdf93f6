import type { EitherResult } from 'corvane-err-utils';
import { type RequestKey, requestEndpoints } from 'corvane-interface';
import type { RequestRecord } from '../requestContracts.ts';
import type { RequestRoutesDependencies } from './requestRoutes.ts';

/** The route of a key whose parameters and answer travel unchanged. */
export function createPathRoute(
  key: RequestKey,
  {
    webmailClient,
    gatewayClient,
  }: Pick<RequestRoutesDependencies, 'webmailClient' | 'gatewayClient'>,
): (parameters: RequestRecord) => Promise<EitherResult<unknown>> {
  const { interface: name, method, path } = requestEndpoints[key];
  if (name === 'webmail') return (parameters) => webmailClient.post(path, parameters);
  if (method === 'GET') return (parameters) => gatewayClient.get(path, parameters);
  return (parameters) => gatewayClient.post(path, parameters);
}
