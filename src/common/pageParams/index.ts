export * from './isPageParams.ts';
export * from './pageParams.ts';
export * from './resolveAppViewParams.ts';
