export * from './buildQueryString.ts';
export * from './createTypeSafeMsKql.ts';
export * from './queryExpression.ts';
