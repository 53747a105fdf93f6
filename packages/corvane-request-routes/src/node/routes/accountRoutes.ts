import { createGetLocationByIpBatchRequest } from 'corvane-httpclient';
import { readResponse } from 'corvane-interface/responses';
import type { RouteFamily } from './RouteFamily.ts';

/** The account's own logs. */
export const createAccountRoutes: RouteFamily = ({ apiGatewayHttpClient }) => {
  const locations = createGetLocationByIpBatchRequest({ apiGatewayHttpClient });
  return {
    async GetLocationByIp({ ip }) {
      const response = await locations.request(ip);
      return response.isErr() ? response : readResponse('GetLocationByIp', response.value);
    },
  };
};
