export * from './desktopUserAgent.ts';
export { getDesktopDeviceModel } from './deviceModel.ts';
export * from './osFeatureSet.ts';
