export * from './clientsWithRequestCallback.ts';
export * from './closeIdleConnections.ts';
export * from './desktopWebMailServerHttpClient.ts';
export * from './getAccountInfo.ts';
export { nodeFetch } from './nodeFetch.ts';
export { postContent } from './postContent.ts';
export { requestStatus } from './requestStatus.ts';
