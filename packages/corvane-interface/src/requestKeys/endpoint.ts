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
