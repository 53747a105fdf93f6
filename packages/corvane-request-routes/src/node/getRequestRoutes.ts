import { GlobalErrCode } from 'corvane-err-utils';
import { mergeTables, type RequestKey, requestEndpoints, requestKeys } from 'corvane-interface';
import type { RequestRecord } from '../requestContracts.ts';
import { createApiHostCall } from './calls/createApiHostCall.ts';
import { createBatchCall } from './calls/createBatchCall.ts';
import { createServiceCalls } from './calls/createServiceCalls.ts';
import type { RequestRoutes, RequestRoutesDependencies } from './requestRoutes.ts';
import { createAccountRoutes } from './routes/accountRoutes.ts';
import { createAttachmentRoutes } from './routes/attachmentRoutes.ts';
import { createCalendarRoutes } from './routes/calendarRoutes.ts';
import { createDeliveryStatusRoutes } from './routes/deliveryStatusRoutes.ts';
import { createDownloadUrlRoutes } from './routes/downloadUrlRoutes.ts';
import { createDriveRoutes } from './routes/driveRoutes.ts';
import { createImportRoutes } from './routes/importRoutes.ts';
import { createMailGroupRoutes } from './routes/mailGroupRoutes.ts';
import { createMailListRoutes } from './routes/mailListRoutes.ts';
import { createMailReadingRoutes } from './routes/mailReadingRoutes.ts';
import { createMailSendingRoutes } from './routes/mailSendingRoutes.ts';
import { createPeopleRoutes } from './routes/peopleRoutes.ts';
import type { RouteFamily, RouteTools } from './routes/RouteFamily.ts';
import { createSecurityRoutes } from './routes/securityRoutes.ts';
import { createTagRoutes } from './routes/tagRoutes.ts';
import { createTemplateRoutes } from './routes/templateRoutes.ts';
import { createUploadRoutes } from './routes/uploadRoutes.ts';

const families: readonly RouteFamily[] = [
  createMailReadingRoutes,
  createMailListRoutes,
  createMailSendingRoutes,
  createDeliveryStatusRoutes,
  createAttachmentRoutes,
  createDownloadUrlRoutes,
  createUploadRoutes,
  createImportRoutes,
  createTagRoutes,
  createTemplateRoutes,
  createPeopleRoutes,
  createMailGroupRoutes,
  createCalendarRoutes,
  createDriveRoutes,
  createSecurityRoutes,
  createAccountRoutes,
];

/** Builds the route of every request key for one account. */
export function getRequestRoutes(dependencies: RequestRoutesDependencies): RequestRoutes {
  const tools: RouteTools = {
    ...dependencies,
    ...createServiceCalls(dependencies),
    callApiHost: createApiHostCall(dependencies),
    callBatch: createBatchCall(dependencies.apiGatewayHttpClient),
  };
  const plainRoutes = requestKeys.map((key) => [key, createPlainRoute(key, tools)]);
  const ownRoutes = families.map((createRoutes) => createRoutes(tools));
  return Object.assign(Object.fromEntries(plainRoutes), mergeTables(...ownRoutes));
}

/** The route of a key whose parameters and response are passed through unchanged. */
function createPlainRoute(key: RequestKey, { call, callApiHost }: RouteTools) {
  if (requestEndpoints[key].interface !== 'direct') {
    return (parameters: RequestRecord) => call(key, parameters);
  }
  const failure = {
    code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
    reason: `request ${key} failed`,
  };
  return (query: RequestRecord) => callApiHost(key, { query, failure });
}
