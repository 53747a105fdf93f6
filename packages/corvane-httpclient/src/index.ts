export { isNetworkFailure as isNetworkError } from 'corvane-err-utils';
export * from './accessTokenManager.ts';
export * from './apiGatewayHttpClient.ts';
export * from './baseHttpRequest.ts';
export * from './coreApiErrors.ts';
export * from './coreApiHttpClient.ts';
export {
  handleCorVaneGateWayRequestException,
  mapCorVaneGateWayHttpStatusToErrorCode,
  parseCorVaneRpcErrorInfo,
} from './corVaneGatewayErrors.ts';
export * from './createBatches.ts';
export * from './csrfTokenManager.ts';
export * from './gatewayBatchRequest.ts';
export * from './gatewayLookup.ts';
export * from './getTraceId.ts';
export * from './httpRequestError.ts';
export type * from './httpResponse.ts';
export * from './isKeltoBlockResponse.ts';
export { describeResponse, logText } from './logText.ts';
export * from './normalizeUnknownError.ts';
export * from './requestError.ts';
export * from './requestParameters.ts';
export * from './requestWithRetry.ts';
export * from './requestWithTokenRefresh.ts';
export * from './sendHttpRequest.ts';
export type { RequestConfig, ServiceConnectionSettings } from './serviceConnection.ts';
export * from './validateRespContent.ts';
export * from './webMailServerErrors.ts';
export * from './webMailServerHttpClient.ts';
export * from './withoutQuery.ts';
