export * from './autolog/index.ts';
export * from './createOrvikEventSender.ts';
export * from './loadTrivoSDK.ts';
export * from './ORVIK.ts';
export * from './startListen.ts';
