import type { ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** A response with a whole body, or with a stream that may stay open. */
export interface ServiceResponse {
  status?: number;
  headers?: Record<string, string | string[]>;
  body?: string | Uint8Array | Readable;
  /** End the connection without a response. */
  isCut?: boolean;
}

/** A JSON response. */
export function json(value: unknown, status = 200): ServiceResponse {
  return {
    status,
    headers: { 'content-type': 'application/json; charset=utf-8' },
    body: JSON.stringify(value),
  };
}

/** A text response, plain unless another type is named. */
export function text(body: string, status = 200, type = 'text/plain'): ServiceResponse {
  return { status, headers: { 'content-type': `${type}; charset=utf-8` }, body };
}

/** Sends the browser on to another URL. */
export function redirect(location: string): ServiceResponse {
  return { status: 302, headers: { location } };
}

/** Writes a response to the wire. */
export async function sendResponse(
  response: ServerResponse,
  result: ServiceResponse,
): Promise<void> {
  const { status = 200, headers = {}, body, isCut } = result;
  if (isCut) {
    response.destroy();
    return;
  }
  response.writeHead(status, headers);
  if (body instanceof Readable) {
    response.flushHeaders();
    await pipeline(body, response);
  } else {
    response.end(body);
  }
}
