export * from './getRequestRoutes.ts';
export * from './requestRoutes.ts';
