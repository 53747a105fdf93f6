export * from './developmentMiddleware.ts';
export * from './keyServerProtocol.ts';
