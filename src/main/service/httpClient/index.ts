export * from './clientsWithRequestCallback.ts';
export * from './desktopWebMailServerHttpClient.ts';
