export * from './expandEmbeddedJson.ts';
export * from './normalizeUrl.ts';
export * from './parseUrl.ts';
export * from './serializeQuery.ts';
export * from './uriPathSegments.ts';
