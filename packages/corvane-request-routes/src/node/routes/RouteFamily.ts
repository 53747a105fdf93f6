import type { GatewayBatchRequest } from 'corvane-httpclient';
import type { ApiHostCall } from '../calls/createApiHostCall.ts';
import type { ServiceCall } from '../calls/createServiceCall.ts';
import type { RequestRoutes, RequestRoutesDependencies } from '../requestRoutes.ts';

/** What a family's routes are made of. */
export interface RouteTools extends RequestRoutesDependencies {
  call: ServiceCall;
  callApiHost: ApiHostCall;
  sendBatch: GatewayBatchRequest;
}

/** The routes of one family that convert their parameters or response. */
export type RouteFamily = (tools: RouteTools) => Partial<RequestRoutes>;
