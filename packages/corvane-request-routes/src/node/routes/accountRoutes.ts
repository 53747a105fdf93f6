import { createGetLocationByIpBatchRequest } from 'corvane-httpclient';
import type { RouteFamily } from './RouteFamily.ts';

/** The account's own logs. */
export const createAccountRoutes: RouteFamily = ({ apiGatewayHttpClient }) => {
  const locations = createGetLocationByIpBatchRequest({ apiGatewayHttpClient });
  return { GetLocationByIp: ({ ip }) => locations.request(ip) };
};
