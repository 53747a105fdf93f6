import { createGetLocationByIpBatchRequest } from 'corvane-httpclient';
import type { RouteFamily } from './RouteFamily.ts';

/** The account's own logs. */
export const createAccountRoutes: RouteFamily = ({ apiGatewayHttpClient }) => {
  const locations = createGetLocationByIpBatchRequest({ apiGatewayHttpClient });
  return {
    async GetLocationByIp({ ip }) {
      const response = await locations.request(ip);
      return response.applyOnOk((place) => (place ?? {}) as { region?: string });
    },
  };
};
