/*
 * Changes the trust or the custom name of one device, or logs out all devices. The two changes
 * start their request and hand the pending promise to announce, together with an event that names
 * only the device. DeviceListReactiveModel follows both events and reloads its list.
 */
import { withoutValue } from '../../base/withoutValue.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

export function updateDeviceTrust(
  deps: SettingsDeps,
  change: { deviceId: string; trust: boolean },
) {
  const write = deps.requestClient.request('SettingUpdateDeviceTrust', change);
  return announce(deps, write, 'DeviceTrustStatusUpdate', { deviceId: change.deviceId });
}

export function setDeviceCustomName(
  deps: SettingsDeps,
  change: { deviceId: string; deviceCustomName: string },
) {
  const write = deps.requestClient.request('SettingSetDeviceCustomName', change);
  return announce(deps, write, 'DeviceCustomNameSet', { deviceId: change.deviceId });
}

/** Revokes the refresh tokens, so each device notices only at its next token refresh. */
export async function logoutAllDevices({ requestClient }: SettingsDeps) {
  return withoutValue(await requestClient.request('SettingLogoutAllDevices', {}));
}
