import type { SenderIdentities } from 'corvane-request-routes';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

/** The addresses that the user may send from. A failed load keeps the last known ones. */
export class SendersInfoReactiveModel extends SettingsModel<SenderIdentities> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { alias: [], pop: [], mailBehalf: [], calendarBehalf: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingGeneralGetSenders', {});
        return response.applyOnOk(
          ({ alias = [], pop = [], mailBehalf = [], calendarBehalf = [] }) => ({
            alias,
            pop,
            mailBehalf,
            calendarBehalf,
          }),
        );
      },
    });
    this.follow({ PopAccountsUpdate: () => void this.reload() });
  }
}
