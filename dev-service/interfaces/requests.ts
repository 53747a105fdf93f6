import { type Endpoint, type RequestKey, requestEndpoints, requestKeys } from 'corvane-interface';
import { ZodError, z } from 'zod';
import type { Answer } from '../answers/Answer.ts';
import { answers } from '../answers/index.ts';
import { type Route, Router } from '../http/Router.ts';
import { json, type ServiceAnswer } from '../http/ServiceAnswer.ts';
import { ServiceRequest } from '../http/ServiceRequest.ts';
import { type ServiceContext, signedInMailbox } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Envelope, envelopes } from './envelopes.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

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
  const gateway = new Router(routes);
  return [
    ...routes,
    {
      method: 'POST',
      path: '/v2/$batch',
      handle: (request) => answerBatch(context, gateway, request),
    },
  ];
};

interface Place {
  endpoint: Endpoint;
  keys: RequestKey[];
}

/** Every method and path once, with the keys that share it. */
function listPlaces(): Place[] {
  const places = new Map<string, Place>();
  for (const key of requestKeys) {
    const { newer, ...endpoint } = requestEndpoints[key];
    for (const each of newer ? [endpoint, newer] : [endpoint]) {
      const name = `${each.method} ${each.path}`;
      const keys = places.get(name)?.keys ?? [];
      places.set(name, { endpoint: each, keys: [...keys, key] });
    }
  }
  return [...places.values()];
}

function toRoute(context: ServiceContext, { endpoint, keys }: Place): Route {
  const envelope = envelopes[endpoint.interface];
  const answer = keys.map((key) => answers[key]).find((given) => given !== undefined);
  return {
    method: endpoint.method,
    path: `/${endpoint.path}`,
    keys,
    handle: (request) => answerRequest(context, request, answer, envelope, keys),
  };
}

async function answerRequest(
  context: ServiceContext,
  request: ServiceRequest,
  answer: Answer | undefined,
  envelope: Envelope,
  keys: RequestKey[],
): Promise<ServiceAnswer> {
  const mailbox = signedInMailbox(context, request);
  if (!mailbox) return envelope.notSignedIn();
  if (!answer) return envelope.notAnswered(`The service does not answer ${keys.join()} yet.`);
  try {
    const parameters = await request.parameters();
    return envelope.answered(await answer(parameters, { ...context, mailbox }));
  } catch (error) {
    if (error instanceof ZodError) return envelope.wrongParameters(z.prettifyError(error));
    if (error instanceof ServiceRefusal) return envelope.refused(error);
    throw error;
  }
}

async function answerBatch(
  { switches }: ServiceContext,
  gateway: Router,
  request: ServiceRequest,
): Promise<ServiceAnswer> {
  const asked = batch.safeParse(await request.parameters());
  if (!asked.success) return envelopes.gateway.wrongParameters(z.prettifyError(asked.error));
  const responses = asked.data.requests.map(async ({ id, method, url: path, body }) => {
    const url = new URL(path.replace(/^\/?/, '/'), request.url);
    const found = gateway.find(method, url.pathname);
    if (!found) return { id, status: 404, body: {} };
    const headers = { ...request.headers, 'content-type': 'application/json' };
    const content = Buffer.from(body === undefined ? '' : JSON.stringify(body));
    const part = { method, url, headers, body: content, params: found.params };
    const answer = await switches.answer(found.route, new ServiceRequest(part));
    return { id, status: answer.status, body: JSON.parse(String(answer.body)) };
  });
  return json({ responses: await Promise.all(responses) });
}
