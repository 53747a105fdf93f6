export * from './createOrvikInstance.ts';
export * from './getDeviceAddress.ts';
export * from './ORVIK.ts';
