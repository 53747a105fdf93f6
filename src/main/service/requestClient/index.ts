export * from './createDesktopRequestClient.ts';
