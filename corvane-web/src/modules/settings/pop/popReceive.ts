import { type PopReceiveConfig, PopReceiveSetting } from 'corvane-core-sdk';
import { NumericBoolean } from 'corvane-interface';

const secondsPerDay = 86_400;

export function getUpdatePopSettingRequestParams({
  popReceiveSetting,
  popReceiveDays,
  disallowDeleteMail,
}: PopReceiveConfig) {
  const hasDays = popReceiveSetting === PopReceiveSetting.EnableWithDays && popReceiveDays;
  return {
    popSetting: JSON.stringify({
      [popReceiveSetting]: hasDays ? String(popReceiveDays * secondsPerDay) : '',
    }),
    onOffConfigMap: {
      pop_dele_cmd: disallowDeleteMail ? NumericBoolean.True : NumericBoolean.False,
    },
  };
}
