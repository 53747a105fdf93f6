import type { SmimeConfig, SmimeIdentity } from 'corvane-request-routes';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

export class SMIMEIdentityListReactiveModel extends SettingsModel<{
  identities: readonly SmimeIdentity[];
}> {
  constructor(deps: SettingsDeps, email: string) {
    super(deps, {
      initial: { identities: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingGetSMIMEIdentities', { email });
        return response.applyOnOk(({ identities = [] }) => ({ identities }));
      },
    });
    const refresh = (event: { email: string }) => event.email === email && this.refresh();
    this.follow({ SMIMEIdentityAdd: refresh, SMIMEIdentityDelete: refresh });
  }
}

export class SMIMEConfigReactiveModel extends SettingsModel<{ config?: SmimeConfig }> {
  constructor(deps: SettingsDeps, email: string) {
    super(deps, {
      initial: {},
      async fetch() {
        const response = await deps.requestClient.request('SettingGetSMIMEConfig', { email });
        return response.applyOnOk(({ activeIdentityId, signatureEnabled, encryptEnabled }) => ({
          config: { activeIdentityId, signatureEnabled, encryptEnabled },
        }));
      },
    });
    // The service activates a first identity and deactivates a removed one.
    const refresh = (event: { email: string }) => event.email === email && this.refresh();
    this.follow({
      SMIMEIdentityAdd: refresh,
      SMIMEIdentityDelete: refresh,
      SMIMEConfigUpdate: (event) => event.email === email && this.commit({ config: event.config }),
    });
  }
}
