export * from './displayItem.ts';
export * from './isCorvaneDomain.ts';
export * from './isCorvaneEmail.ts';
