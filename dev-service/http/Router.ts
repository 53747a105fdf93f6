import type { RequestKey } from 'corvane-interface';
import type { ServiceRequest } from './ServiceRequest.ts';
import type { ServiceResponse } from './ServiceResponse.ts';

/** Handles one request. */
export type Handler = (request: ServiceRequest) => ServiceResponse | Promise<ServiceResponse>;

/** One method and path of the service; `{name}` in the path stands for one segment. */
export interface Route {
  method: string;
  path: string;
  /** The request keys that the route handles, if clients know it by keys. */
  keys?: RequestKey[];
  handle: Handler;
}

/** Finds the route of a request; a written-out segment wins over a placeholder. */
export class Router {
  readonly #routes: { route: Route; segments: string[] }[];

  constructor(routes: Route[]) {
    this.#routes = routes
      .map((route) => ({ route, segments: segmentsOf(route.path) }))
      .sort((a, b) => placeholders(a.segments) - placeholders(b.segments));
  }

  /** The route for a method and path, with the decoded values of its placeholders. */
  find(method: string, path: string): { route: Route; params: Record<string, string> } | undefined {
    const requested = segmentsOf(path);
    for (const { route, segments } of this.#routes) {
      const params = route.method === method ? matchSegments(segments, requested) : undefined;
      if (params) return { route, params };
    }
    return undefined;
  }
}

const placeholderName = /^\{(\w+)\}$/;

function segmentsOf(path: string): string[] {
  return path.replace(/^\//, '').split('/');
}

function placeholders(segments: string[]): number {
  return segments.filter((segment) => placeholderName.test(segment)).length;
}

function matchSegments(
  segments: string[],
  requested: string[],
): Record<string, string> | undefined {
  if (segments.length !== requested.length) return undefined;
  const params: Record<string, string> = {};
  for (const [index, segment] of segments.entries()) {
    const value = requested[index] ?? '';
    const name = placeholderName.exec(segment)?.[1];
    if (name) params[name] = decodeURIComponent(value);
    else if (segment !== value) return undefined;
  }
  return params;
}
