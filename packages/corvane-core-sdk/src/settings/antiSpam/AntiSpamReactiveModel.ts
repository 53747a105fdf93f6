import type { EitherResult } from 'corvane-err-utils';
import { AntiSpamLevel, SpamAction } from 'corvane-interface';
import { withoutValue } from '../../base/withoutValue.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

export interface AntiSpamSettings {
  antiSpamLevel: AntiSpamLevel;
  spamAction: SpamAction;
  reportSpamOfLastDay: boolean;
}

export class AntiSpamReactiveModel extends SettingsModel<{ antiSpamSettings: AntiSpamSettings }> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: {
        antiSpamSettings: {
          antiSpamLevel: AntiSpamLevel.Low,
          spamAction: SpamAction.KeepInSpamBox,
          reportSpamOfLastDay: true,
        },
      },
      async fetch() {
        const response = await deps.requestClient.request(
          'SettingsAntiSpamGetAntiSpamSettings',
          {},
        );
        return response.applyOnOk(({ data }) => ({
          antiSpamSettings: {
            antiSpamLevel: data.antiSpamLevel,
            spamAction: data.actionForSpam,
            reportSpamOfLastDay: data.spamReport,
          },
        }));
      },
    });
  }

  async setAntiSpam(antiSpamSettings: AntiSpamSettings): Promise<EitherResult<undefined>> {
    const result = await this.deps.requestClient.request('SettingsAntiSpamSetAntiSpamSettings', {
      antiSpamLevel: antiSpamSettings.antiSpamLevel,
      actionForSpam: antiSpamSettings.spamAction,
      spamReport: antiSpamSettings.reportSpamOfLastDay,
    });
    if (result.isOk()) this.commit({ antiSpamSettings });
    return withoutValue(result);
  }
}
