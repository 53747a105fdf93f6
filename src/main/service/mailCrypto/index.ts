export * from './createAccountMailCrypto.ts';
export * from './initializeOLYMSDK.ts';
export * from './loadSecurityMiddleware.ts';
export * from './olymLogFiles.ts';
export * from './resolveMailCryptoFactoryDeps.ts';
