/*
 * Connects Node's HTTP server to the router. For each request, serve sets the cross-origin
 * headers, result reads the body, finds the route and lets the switches run it in the request's
 * language, and sendResponse writes the outcome. Errors on the way come back to serve, which logs
 * them.
 */
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import type { Switches } from '../control/Switches.ts';
import { crossOriginHeaders } from './crossOriginHeaders.ts';
import type { Router } from './Router.ts';
import { inLanguageOf } from './requestLanguage.ts';
import { ServiceRequest } from './ServiceRequest.ts';
import { json, type ServiceResponse, sendResponse } from './ServiceResponse.ts';

/** Serves requests from the router's routes. */
export function requestListener(router: Router, switches: Switches): RequestListener {
  return (request, response) => void serve({ router, switches }, request, response);
}

interface Service {
  router: Router;
  switches: Switches;
}

async function serve(service: Service, request: IncomingMessage, response: ServerResponse) {
  service.switches.noteConnection(request.socket);
  // Set before anything is written, so that refusals, preflight answers and failures carry these
  // headers too; writeHead later merges its own with them.
  for (const [name, value] of crossOriginHeaders(request)) response.setHeader(name, value);
  try {
    await sendResponse(response, await result(service, request));
  } catch (error) {
    // The connection is already gone, so there is nobody left to answer.
    if (response.destroyed) return;
    console.error(`${request.method} ${pathOf(request)} failed:`, error);
    // Once headers are out, the status can't change; ending the connection shows the client that
    // the response is incomplete.
    if (response.headersSent) response.destroy();
    else await sendResponse(response, json({ message: 'The service failed.' }, 500));
  }
}

async function result(
  { router, switches }: Service,
  request: IncomingMessage,
): Promise<ServiceResponse> {
  const { method = 'GET', headers } = request;
  if (method === 'OPTIONS') return { status: 204 };
  const url = new URL(request.url ?? '/', `http://${headers.host ?? 'localhost'}`);
  const body = Buffer.concat(await request.toArray());
  const found = router.find(method, url.pathname);
  if (!found) return json({ message: `No route for ${method} ${url.pathname}.` }, 404);
  const { route, params } = found;
  return inLanguageOf(headers, () =>
    switches.handle(route, new ServiceRequest({ method, url, headers, body, params })),
  );
}

/**
 * Leaves out the query, which may carry an access token, so the token stays out of the log.
 */
function pathOf(request: IncomingMessage): string {
  return request.url?.split('?')[0] ?? '/';
}
