export * from './createTraceClient.ts';
export * from './logMap.ts';
export * from './removePrivateText.ts';
export * from './utilities/events.ts';
export * from './utilities/getCssPath.ts';
export * from './utilities/pageInfo.ts';
export * from './utilities/queries.ts';
export * from './utilities/toErrorInfo.ts';
