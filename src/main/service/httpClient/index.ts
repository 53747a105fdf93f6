export * from './clientsWithRequestCallback.ts';
export * from './closeIdleConnections.ts';
export * from './desktopWebMailServerHttpClient.ts';
export * from './getAccountInfo.ts';
export { nodeFetch } from './nodeFetch.ts';
export { requestStatus } from './requestStatus.ts';
