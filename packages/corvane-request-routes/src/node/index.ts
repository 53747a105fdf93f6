export { internalLinkPathPrefix } from './downloadUrls.ts';
export * from './getRequestRoutes.ts';
export * from './requestRoutes.ts';
