/*
 * Turns a list of gateway requests into one POST and splits the reply into one result for each.
 * The position of a request serves as its id, so the sub-responses may come back in another order.
 * When the POST itself fails, the whole batch fails, while a sub-request's own failure only fills
 * its place in the list. The size of the batch isn't checked here: callers have to keep to the
 * limit.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ApiGatewayHttpClient } from './apiGatewayHttpClient.ts';
import { parseCorVaneRpcErrorInfo } from './corVaneGatewayErrors.ts';
import { logText } from './logText.ts';
import { fieldsOf } from './record.ts';
import type { IRequestError } from './requestError.ts';

/** The gateway refuses a batch with more sub-requests. */
export const gatewayBatchSize = 20;

export interface GatewaySubRequest {
  method: string;
  /** The gateway path with its query. */
  url: string;
  body?: unknown;
}

/** Sends several gateway requests as one and returns one result for each, in their order. */
export type GatewayBatchRequest = (
  batchUrl: string,
  params: readonly GatewaySubRequest[],
  sequential?: boolean,
) => Promise<EitherResult<EitherResult<unknown, IRequestError>[], IRequestError>>;

export function getCorVaneGatewayBatchRequest(
  client: Pick<ApiGatewayHttpClient, 'post'>,
): GatewayBatchRequest {
  return async (batchUrl, params, sequential) => {
    const requests = params.map((request, index) => ({ ...request, id: String(index) }));
    const reply = await client.post(batchUrl, { sequential, requests });
    if (reply.isErr()) return reply;

    const { responses } = fieldsOf(reply.value);
    // Ids are compared as texts, so a reply with the number 0 still finds request "0".
    const results = new Map(
      (Array.isArray(responses) ? responses : []).map((item) => [`${fieldsOf(item).id}`, item]),
    );
    return ok(requests.map(({ id, url }) => readSubResponse(url, results.get(id))));
  };
}

function readSubResponse(url: string, reply: unknown): EitherResult<unknown, IRequestError> {
  if (reply === undefined) {
    return err({
      code: GlobalErrCode.REQUEST_BATCH_REQUEST_RESPONSE_MISMATCH,
      reason: 'response mismatch',
    });
  }
  const { status, body } = fieldsOf(reply);
  // A missing or unreadable status becomes NaN, fails both comparisons and so counts as an error.
  if (Number(status) >= 200 && Number(status) < 300) return ok(body);
  const { detailErrorCode, message } = parseCorVaneRpcErrorInfo(body);
  return err({
    code: detailErrorCode ? `rpc:${detailErrorCode}` : GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
    reason: logText(
      `sub-request fails in the batch request, http response status: ${status}, request uri: ${url}`,
    ),
    message,
    detailErrorCode,
  });
}
