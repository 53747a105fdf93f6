export * from './initialize.ts';
export * from './keyLoadFailures.ts';
export * from './loadSM9KeyFromLocal.ts';
export * from './oneTimePassword.ts';
export * from './securityMiddleware.ts';
