export { getActualOsArch } from './actualOsArch.ts';
export * from './desktopUserAgent.ts';
export { getDesktopDeviceModel } from './deviceModel.ts';
export * from './osFeatureSet.ts';
