export * from './accountApiRequests.ts';
export * from './accountCookies.ts';
export * from './copyCookiesToSession.ts';
export * from './hostCookie.ts';
