import { createGetLocationByIpBatchRequest } from 'corvane-httpclient';
import type { RouteFamily } from './RouteFamily.ts';

/** The account's own logs. */
export const createAccountRoutes: RouteFamily = ({ gatewayClient }) => {
  const locations = createGetLocationByIpBatchRequest({ apiGatewayHttpClient: gatewayClient });
  return { GetLocationByIp: ({ ip }) => locations.request(ip) };
};
