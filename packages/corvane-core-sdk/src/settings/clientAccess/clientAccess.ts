/*
 * Reads and saves how other mail programs may reach the mailbox: which mail POP offers, whether it
 * may delete mail, and whether POP and IMAP are allowed at all. Both readers send the same request
 * and use different fields of its answer. The updates return success or an error without a value.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { NumericBoolean, ValueOf } from 'corvane-interface';
import { toNumericBoolean } from 'corvane-interface';
import { jsonParse } from 'corvane-spec';
import { withoutValue } from '../../base/withoutValue.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** Which mail other programs may fetch over POP. */
export const PopReceiveSetting = { EnableForAll: 0, EnableFromNow: 1, EnableWithDays: 2 } as const;
export type PopReceiveSetting = ValueOf<typeof PopReceiveSetting>;

export interface PopReceiveConfig {
  popReceiveSetting: PopReceiveSetting;
  /**
   * Set only in the EnableWithDays mode, and even then absent if no positive duration was given.
   */
  popReceiveDays?: number;
  disallowDeleteMail: boolean;
}

const secondsPerDay = 86_400;

export async function getConfigSetting({
  requestClient,
}: SettingsDeps): Promise<EitherResult<PopReceiveConfig>> {
  const response = await requestClient.request('SettingGeneralGetConfigSetting', {});
  if (response.isErr()) return response;
  const { popSetting, onOffConfigMap } = response.value.allSettings ?? {};
  const parsed = jsonParse(popSetting ?? '');
  const modes = parsed.isOk() && parsed.value;
  // Catches a failed parse, a JSON value that is not an object, and JSON null, whose typeof is
  // 'object'.
  if (typeof modes !== 'object' || !modes || !onOffConfigMap) {
    return err({
      code: GlobalErrCode.JSON_PARSE_SYNTAX_ERROR,
      reason: `parse popSettingConfig error, origin value: ${JSON.stringify(popSetting)}`,
    });
  }
  const disallowDeleteMail = onOffConfigMap.pop_dele_cmd === '1';
  const { EnableForAll, EnableFromNow, EnableWithDays } = PopReceiveSetting;
  // Only the presence of a key counts, and 2 wins over 1. An object with keys 0 and 1 gives
  // EnableFromNow, and one with neither 1 nor 2 gives EnableForAll.
  if (!('2' in modes)) {
    return ok({
      popReceiveSetting: '1' in modes ? EnableFromNow : EnableForAll,
      disallowDeleteMail,
    });
  }
  // The value is in seconds: "2592000" divided by 86,400 gives 30 days. Zero, a negative number or
  // unreadable text fails the comparison and leaves the days undefined, while the mode stays
  // EnableWithDays.
  const seconds = Number.parseInt(String(modes[2]), 10);
  const popReceiveDays = seconds > 0 ? seconds / secondsPerDay : undefined;
  return ok({ popReceiveSetting: EnableWithDays, popReceiveDays, disallowDeleteMail });
}

/** Saves what `getConfigSetting` reads, in its wire form. */
export async function updatePopSetting(
  { requestClient }: SettingsDeps,
  settings: { popSetting: string; onOffConfigMap: { pop_dele_cmd: NumericBoolean } },
) {
  // popSetting is already a JSON string, so it ends up encoded twice.
  return withoutValue(
    await requestClient.request('SettingGeneralUpdateSettings', {
      allSettings: JSON.stringify(settings),
    }),
  );
}

/** Whether other mail programs may reach the mailbox over POP and IMAP. */
export async function getClientAllowance({
  requestClient,
}: SettingsDeps): Promise<EitherResult<boolean>> {
  const response = await requestClient.request('SettingGeneralGetConfigSetting', {});
  return response.applyOnOk(({ allSettings }) => allSettings.popImapEnabled === '1');
}

export async function updateClientAllowance({ requestClient }: SettingsDeps, isAllowed: boolean) {
  // One flag sets both fields, so push mail is switched together with POP and IMAP.
  const flag = toNumericBoolean(isAllowed);
  return withoutValue(
    await requestClient.request('SettingGeneralUpdateClientAllowance', {
      popImapEnabled: flag,
      pushmailEnabled: flag,
    }),
  );
}
