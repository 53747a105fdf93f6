export * from './apis.ts';
export * from './channels.ts';
export * from './compareVersion.ts';
export * from './createPallwickSdk.ts';
export * from './enums.ts';
export {
  type ChannelEvent,
  type Environment,
  getENV,
  getUA,
  type PallwickBridge,
} from './environment.ts';
export * from './isFunction.ts';
export * from './jsApiList.ts';
export * from './pallSdk.ts';
export * from './platform.ts';
export * from './runtime.ts';
