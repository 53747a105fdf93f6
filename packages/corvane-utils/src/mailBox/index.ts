export * from './displayItem.ts';
export * from './isCorvaneEmail.ts';
