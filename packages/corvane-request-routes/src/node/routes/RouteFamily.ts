import type { ApiHostCall } from '../calls/createApiHostCall.ts';
import type { BatchCall } from '../calls/createBatchCall.ts';
import type { NewerServiceCall, ServiceCall } from '../calls/createServiceCalls.ts';
import type { RequestRoutes, RequestRoutesDependencies } from '../requestRoutes.ts';

/** What a family's routes are made of. */
export interface RouteTools extends RequestRoutesDependencies {
  call: ServiceCall;
  callNewer: NewerServiceCall;
  callApiHost: ApiHostCall;
  callBatch: BatchCall;
}

/** The routes of one family that convert their parameters or response. */
export type RouteFamily = (tools: RouteTools) => Partial<RequestRoutes>;
