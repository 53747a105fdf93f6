import type { EitherResult } from 'corvane-err-utils';
import {
  type ApiGatewayHttpClient,
  getCorVaneGatewayBatchRequest,
  type IRequestError,
} from 'corvane-httpclient';
import { type RequestKey, requestEndpoints } from 'corvane-interface';
import { readResponse } from 'corvane-interface/responses';
import type { ServiceResponseBody } from '../../requestContracts.ts';
import { requestInChunks } from './requestInChunks.ts';

/** Sends a request to each of many URLs, a few of them at a time, and returns their results in this order. */
export type BatchCall = <Key extends RequestKey>(
  key: Key,
  urls: readonly string[],
) => Promise<EitherResult<EitherResult<ServiceResponseBody<Key>, IRequestError>[], IRequestError>>;

export function createBatchCall(client: Pick<ApiGatewayHttpClient, 'post'>): BatchCall {
  const sendBatch = getCorVaneGatewayBatchRequest(client);
  return <Key extends RequestKey>(key: Key, urls: readonly string[]) =>
    requestInChunks(urls, async (slice) => {
      const { method } = requestEndpoints[key];
      const responses = await sendBatch(
        'v2/$batch',
        slice.map((url) => ({ method, url })),
      );
      return responses.applyOnOk((all) =>
        all.map((response) =>
          response.isErr() ? response : readResponse<ServiceResponseBody<Key>>(key, response.value),
        ),
      );
    });
}
