/*
 * Maps request keys to routes and runs their handlers behind one shared sequence: sign-in, choice
 * of handler, then wrapping by the envelope of the endpoint's interface. `listPlaces` first merges
 * keys that share a method and path, and `toRoute` builds one route for each such place. The batch
 * route sends its parts through a second router over those same routes, so a part is handled like
 * a request of its own. Handlers signal failure by throwing, and `handleRequest` translates the
 * errors it knows.
 */
import { type Endpoint, type RequestKey, requestEndpoints, requestKeys } from 'corvane-interface';
import { ZodError, z } from 'zod';
import type { Handler } from '../handlers/Handler.ts';
import { handlers } from '../handlers/index.ts';
import { type Route, Router } from '../http/Router.ts';
import { ServiceRequest } from '../http/ServiceRequest.ts';
import { json, type ServiceResponse } from '../http/ServiceResponse.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Envelope, envelopes } from './envelopes.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/**
 * More than 20 requests make the whole batch invalid, and none of them runs.
 */
const batch = z.object({
  requests: z
    .array(
      z.object({
        id: z.string(),
        method: z.string(),
        url: z.string(),
        body: z.unknown().optional(),
      }),
    )
    .max(20),
});

/** The web-mail server, the API gateway and the API host: every request key at its place. */
export const requests: ServiceInterface = (context) => {
  const routes = listPlaces().map((place) => toRoute(context, place));
  // This router lacks the batch route itself, so a batch inside a batch gets a 404 for that part.
  const gateway = new Router(routes);
  return [
    ...routes,
    {
      method: 'POST',
      path: '/v2/$batch',
      handle: (request) => handleBatch(context, gateway, request),
    },
  ];
};

/** Requests for texts that this service keeps in its code: the directory, questions, kinds of tags. */
const organisationText =
  /^(Directory|AccountGet|GetLocationByIp|SettingGetDeviceList|Navigate.*Tags?(Suggestions|Rule)?$|Settings.*Questions|SettingsGetAccountSecurityInfo)/;

interface Place {
  endpoint: Endpoint;
  keys: RequestKey[];
}

/** Every method and path once, with the keys that share it. */
function listPlaces(): Place[] {
  const places = new Map<string, Place>();
  for (const key of requestKeys) {
    // A key with a `newer` endpoint is served at both places.
    const { newer, ...endpoint } = requestEndpoints[key];
    for (const each of newer ? [endpoint, newer] : [endpoint]) {
      const name = `${each.method} ${each.path}`;
      const keys = places.get(name)?.keys ?? [];
      // Two keys at `POST a/b` become one place with both keys in order. The endpoint stored last
      // wins, so keys that share a place should agree on its interface.
      places.set(name, { endpoint: each, keys: [...keys, key] });
    }
  }
  return [...places.values()];
}

function toRoute(context: ServiceContext, { endpoint, keys }: Place): Route {
  const envelope = envelopes[endpoint.interface];
  // Keys without a handler are dropped here but stay in `keys`, so their route exists and reports
  // them as not implemented.
  const candidates = keys.flatMap((key): Handler | [] => handlers[key] ?? []);
  return {
    method: endpoint.method,
    path: `/${endpoint.path}`,
    keys,
    async handle(request) {
      const response = await handleRequest(context, request, candidates, envelope, keys);
      return endpoint.interface === 'webmail' ? addCookie(context, request, response) : response;
    },
  };
}

/** The web-mail server also knows its users by a cookie, which browsers send without a token. */
function addCookie(
  { tokens }: ServiceContext,
  request: ServiceRequest,
  response: ServiceResponse,
): ServiceResponse {
  // Without a token, or with one that has no owner, the response passes unchanged.
  const email = request.accessToken && tokens.ownerOf(request.accessToken);
  if (!email) return response;
  return { ...response, headers: { ...response.headers, 'set-cookie': `user=${email}; Path=/` } };
}

async function handleRequest(
  context: ServiceContext,
  request: ServiceRequest,
  candidates: Handler[],
  envelope: Envelope,
  keys: RequestKey[],
): Promise<ServiceResponse> {
  const mailbox = signedInMailbox(context, request);
  if (!mailbox) return envelope.notSignedIn();
  try {
    const parameters = await request.parameters();
    // An exact `storageType` wins over a general handler. With one handler for "x" and one without
    // a type, "x" gets the first and "y" the second.
    const handler =
      candidates.find(({ storageType }) => storageType === parameters.storageType) ??
      candidates.find(({ storageType }) => storageType === undefined);
    if (!handler) {
      return envelope.notImplemented(`The service does not implement ${keys.join()} yet.`);
    }
    const { accessToken } = request;
    const body = await handler(parameters, { ...context, mailbox, accessToken });
    // One matching key is enough to translate the body for the whole place.
    const hasOwnTexts = keys.some((key) => organisationText.test(key));
    return envelope.success(hasOwnTexts ? context.sampleLanguage.translate(body) : body);
  } catch (error) {
    // Parameters that fail a handler's schema become `wrongParameters`, and deliberate refusals
    // keep their code. Anything else is thrown on to the caller.
    if (error instanceof ZodError) return envelope.wrongParameters(z.prettifyError(error));
    if (error instanceof ServiceRefusal) {
      const message = error.tell(context.sampleLanguage.say);
      return envelope.refused({ code: error.code, message });
    }
    throw error;
  }
}

async function handleBatch(
  { switches }: ServiceContext,
  gateway: Router,
  request: ServiceRequest,
): Promise<ServiceResponse> {
  const parsed = batch.safeParse(await request.parameters());
  if (!parsed.success) return envelopes.gateway.wrongParameters(z.prettifyError(parsed.error));
  // The parts run concurrently, so one must not depend on another's effect; `Promise.all` still
  // keeps the replies in request order.
  const responses = parsed.data.requests.map(async ({ id, method, url: path, body }) => {
    // `v2/x` and `/v2/x` both become `/v2/x`, resolved against the batch's own URL.
    const url = new URL(path.replace(/^\/?/, '/'), request.url);
    const found = gateway.find(method, url.pathname);
    if (!found) return { id, status: 404, body: {} };
    // Parts inherit the batch's headers, but their bodies are rebuilt as JSON text, whatever type
    // the batch was sent with.
    const headers = { ...request.headers, 'content-type': 'application/json' };
    const content = Buffer.from(body === undefined ? '' : JSON.stringify(body));
    const part = { method, url, headers, body: content, params: found.params };
    const response = await switches.handle(found.route, new ServiceRequest(part));
    if (response.isCut) return undefined;
    // The body is parsed so that it nests as JSON instead of a quoted string; a route that replies
    // with anything but JSON text would throw here.
    return { id, status: response.status, body: JSON.parse(String(response.body)) };
  });
  const all = await Promise.all(responses);
  // One cut part cuts the whole batch, even if the others succeeded.
  return all.includes(undefined) ? { isCut: true } : json({ responses: all });
}
