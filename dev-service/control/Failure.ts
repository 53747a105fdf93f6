import { z } from 'zod';
import type { Route } from '../http/Router.ts';
import { json, type ServiceResponse, text } from '../http/ServiceResponse.ts';

/**
 * How a request fails:
 * - a record: with this HTTP status and this response body, which may hold a server's own code;
 * - "errorCode": with an error of the service itself, as the interface of the request writes it;
 * - "blockPage": the page of the anti-bot gateway stands in place of the response;
 * - "cutConnection": the connection ends without a response;
 * - "noResponse": the connection stays open, and nothing comes;
 * - "badGateway": the service handles the request, but a gateway responds with 502 in its place;
 * - "gatewayTimeout": the same with 504;
 * - "emptyResponse": the service handles the request, but doesn't say what it has done;
 * - "halfJson": the response ends in its middle;
 * - "hugeResponse": 50 MB come in place of the response.
 */
export const failure = z.union([
  z.object({
    status: z.number().int().min(200).max(599).default(200),
    body: z.record(z.string(), z.unknown()).default({}),
  }),
  z.enum([
    'errorCode',
    'blockPage',
    'cutConnection',
    'noResponse',
    'badGateway',
    'gatewayTimeout',
    'emptyResponse',
    'halfJson',
    'hugeResponse',
  ]),
]);

export type Failure = z.output<typeof failure>;

const blockPage = `<!doctype html><html><head><script>
  window._config_ = { "action": "captcha", "url": "/verify?x5secdata=1&uuid=3f0c_blocked-by-test" };
  </script></head><body data-spm="rgv587_flag:sm">Please slide to verify that you are a person.</body></html>`;

const errorCodes = { status: 3, code: '5', resultCode: 500, error: 'temporarily_unavailable' };

const hugeLength = 50 * 1024 * 1024;

/** The response of a failing request, derived from the one that would have been sent. */
export async function failWith(
  failure: Failure,
  { path }: Route,
  response: () => ServiceResponse | Promise<ServiceResponse>,
): Promise<ServiceResponse> {
  if (typeof failure === 'object') return json(failure.body, failure.status);
  if (failure === 'blockPage') return text(blockPage, 200, 'text/html');
  if (failure === 'errorCode') {
    const isOfGateway = path.startsWith('/v2/');
    return isOfGateway ? json({ detailErrorCode: 'SYSTEM_BUSY' }, 500) : json(errorCodes);
  }
  if (failure === 'cutConnection') return { isCut: true };
  if (failure === 'noResponse') return new Promise(() => undefined);
  if (failure === 'hugeResponse') return json({ status: 0, padding: 'x'.repeat(hugeLength) });
  const { headers, body } = await response();
  if (failure === 'badGateway') return text('Bad Gateway', 502, 'text/html');
  if (failure === 'gatewayTimeout') return text('Gateway Timeout', 504, 'text/html');
  if (failure === 'emptyResponse') return json({ status: 0 });
  const whole = typeof body === 'string' ? body : '{}';
  return { headers, body: whole.slice(0, Math.ceil(whole.length / 2)) };
}
