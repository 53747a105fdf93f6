export * from './clientsWithRequestCallback.ts';
export * from './desktopWebMailServerHttpClient.ts';
export * from './getAccountInfo.ts';
