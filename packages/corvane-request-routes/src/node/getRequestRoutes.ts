import { requestKeys } from 'corvane-interface';
import { createPathRoute } from './createPathRoute.ts';
import type { RequestRoutes, RequestRoutesDependencies } from './requestRoutes.ts';

/** Builds the route of every request key for one account. */
export function getRequestRoutes(dependencies: RequestRoutesDependencies): RequestRoutes {
  const pathRoutes = requestKeys.map((key) => [key, createPathRoute(key, dependencies)]);
  return Object.fromEntries(pathRoutes) as RequestRoutes;
}
