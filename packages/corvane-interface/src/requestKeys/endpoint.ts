/**
 * The interface of the mail service that handles a request: - "webmail": the web-mail server, with
 * a status in every response; - "gateway": the API gateway, with HTTP statuses; - "direct": the API
 * host itself, with result codes of its own.
 */
export type ServiceInterfaceName = 'webmail' | 'gateway' | 'direct';

/** Where a request goes; `{name}` in the path stands for a parameter. */
export interface Endpoint {
  interface: ServiceInterfaceName;
  method: 'GET' | 'POST';
  path: string;
  /** Where the request goes instead for accounts that have the newer interface. */
  newer?: Endpoint;
}

/** What a request does at the service, which decides what may happen to it on its way. */
export type RequestEffect =
  /** Changes nothing that a user would notice: it can be abandoned at any time, and sent again. */
  | 'read'
  /** Changes something, but a second copy changes no more: it can be sent again. */
  | 'repeatableWrite'
  /** Everything else: it is sent once, and waits for its response. */
  | 'write';

type EffectOfParameters = (parameters: Readonly<Record<string, unknown>>) => RequestEffect;

/** The endpoint of a request key. */
export interface RequestEndpoint extends Endpoint {
  effect: RequestEffect | EffectOfParameters;
}

/** The others name the effect; this one is for requests whose parameters decide it. */
export const withEffect =
  (effect: RequestEffect | EffectOfParameters) =>
  (endpoint: Endpoint): RequestEndpoint => ({ ...endpoint, effect });

export const read = withEffect('read');
export const repeatableWrite = withEffect('repeatableWrite');
export const write = withEffect('write');

/** An operation of the web-mail server, as "area/operation". */
export function webmail(operation: `${string}/${string}`, newer?: Endpoint): Endpoint {
  return { interface: 'webmail', method: 'POST', path: `ajax/${operation}.txt`, newer };
}

/** A resource that the API gateway reads; the parameters travel in the query. */
export function gatewayGet(path: `v2/${string}`, newer?: Endpoint): Endpoint {
  return { interface: 'gateway', method: 'GET', path, newer };
}

/** An operation of the API gateway; the parameters travel as JSON, as a form or as a file. */
export function gatewayPost(path: `v2/${string}`): Endpoint {
  return { interface: 'gateway', method: 'POST', path };
}

/** A request to the API host itself. */
export function direct(method: Endpoint['method'], path: string): Endpoint {
  return { interface: 'direct', method, path };
}
