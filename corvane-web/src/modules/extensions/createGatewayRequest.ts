/*
 * Translates the method and path that an extension asks for into a named request of the client.
 * The query is cut off before the comparison, and a pair that isn't listed gives an error result
 * without any request.
 */
import { err, GlobalErrCode } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import * as z from 'zod/mini';
import type { GatewayRequest } from './extensionTypes.ts';

const contentRequest = z.object({ mailId: z.string(), data: z.string() });

/** Pages reach the service by request key only, so each path that extensions use is listed here. */
export function createGatewayRequest(requestClient: RequestClient): GatewayRequest {
  return async (path, { method, body }) => {
    // "/v2/me?$select=id" splits into "/v2/me" and "$select=id"; without a "?", `query` is
    // undefined and `$select` is sent empty.
    const [pathname, query] = path.split('?');
    switch (`${method} ${pathname}`) {
      case 'GET /v2/me':
        return requestClient.request('GetMe', {
          $select: new URLSearchParams(query).get('$select') ?? '',
        });
      case 'GET /v2/features/glyph-i':
        return requestClient.request('GetWatermarkImage', {});
      case 'POST /v2/features/glyph':
        // `parse` throws on a body of another shape, so the promise rejects instead of resolving
        // to an error result.
        return requestClient.request('WatermarkMailContent', contentRequest.parse(body));
      default:
        return err({
          code: GlobalErrCode.REQUEST_NOT_FOUND_ERROR,
          reason: `Extensions cannot request ${method} ${pathname}`,
        });
    }
  };
}
