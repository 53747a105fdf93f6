import type { UserSetting } from 'corvane-core-sdk';
import { useMemo } from 'react';
import { getTimeZoneOffsetMinutes } from '#web/service/timeZone/timeZoneDisplay.ts';
import { useFeatureSet } from '../featureSet/FeatureSetProvider.tsx';
import { type CoreSDK, useCoreSDK } from '../host/coreSDK.tsx';

export interface ExtraTimeZoneSetting {
  /** Leave it out to hide the extra zone. */
  extraTimeZoneId?: string;
  extraTimeZoneDesc?: string;
  extraTimeZoneEnable?: boolean;
}

/** Saves time zones in the settings generation that the account uses. */
export function createTimeZoneUpdater(
  { globalConfigSDK, eventBus, getServerAbility }: CoreSDK,
  isV2: boolean = getServerAbility().timeZoneV2Setting,
) {
  // The service keeps fields that are left out, so clearing one takes an empty string.
  const toExtraFields = ({
    extraTimeZoneId = '',
    extraTimeZoneDesc = '',
    extraTimeZoneEnable = extraTimeZoneId !== '',
  }: ExtraTimeZoneSetting): Partial<UserSetting> => ({
    [isV2 ? 'extraTimeZoneIdV2' : 'extraTimeZoneId']: extraTimeZoneId,
    extraTimeZoneDesc,
    extraTimeZoneEnable,
  });

  /** The first generation is written as an id but read as a record, which the service derives. */
  function showV1Zone(id: string) {
    const previous = globalConfigSDK.getUserSettingRM().value.userSetting.timeZone;
    const offset = (getTimeZoneOffsetMinutes(id) ?? 0) * 60_000;
    eventBus.emit('UserSettingUpdate', { timeZone: { ...previous, id, offset } });
  }

  return {
    /** Without `extraTimeZoneSetting`, the extra zone stays as it is. */
    async updateTimeZone({
      timeZoneId,
      extraTimeZoneSetting,
    }: {
      timeZoneId: string;
      extraTimeZoneSetting?: ExtraTimeZoneSetting;
    }) {
      const result = await globalConfigSDK.updateUserSettingAsync({
        [isV2 ? 'timeZoneIdV2' : 'timeZoneId']: timeZoneId,
        ...(extraTimeZoneSetting && toExtraFields(extraTimeZoneSetting)),
      });
      if (result.isOk() && !isV2) showV1Zone(timeZoneId);
      return result;
    },
    updateExtraTimeZone: (setting: ExtraTimeZoneSetting) =>
      globalConfigSDK.updateUserSettingAsync(toExtraFields(setting)),
  };
}

export function useUpdateTimeZone() {
  const sdk = useCoreSDK();
  const { enableTimeZoneV2 } = useFeatureSet();
  return useMemo(() => createTimeZoneUpdater(sdk, enableTimeZoneV2), [sdk, enableTimeZoneV2]);
}
