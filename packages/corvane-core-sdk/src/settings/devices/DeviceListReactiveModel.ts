/*
 * Keeps the device list as reactive state and fetches it again when a device's trust or custom
 * name changes, because those events carry only the device id, not the new value.
 */
import type { Device } from 'corvane-request-routes';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

export class DeviceListReactiveModel extends SettingsModel<{ devices: readonly Device[] }> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { devices: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingGetDeviceList', {});
        return response.applyOnOk(({ devices = [] }) => ({ devices }));
      },
    });
    this.follow({ DeviceTrustStatusUpdate: this.refresh, DeviceCustomNameSet: this.refresh });
  }
}
