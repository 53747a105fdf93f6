import { TimeZoneIdList } from 'corvane-core-sdk';
import {
  getUtcOffsetMinutes,
  isWeekday,
  resolveAccountTimeZone,
  type SafeTimeZoneInfo,
} from 'corvane-utils';
import { useMemo } from 'react';
import { TimeZoneV2ConfigList } from '#web/service/timeZone/timeZoneList.ts';
import { useFeatureSet } from '../featureSet/FeatureSetProvider.tsx';
import { useUserSetting } from '../globalConfig/GlobalConfigProvider.tsx';

export type MainTimeZone = SafeTimeZoneInfo & {
  /** From 0 for Sunday to 6 for Saturday. */
  startDayOfWeek: number;
};

function resolveTimeZoneId(timeZone: string | undefined): SafeTimeZoneInfo | undefined {
  if (!timeZone) return undefined;
  const offset = getUtcOffsetMinutes(Date.now(), timeZone);
  return offset.isOk() ? { timeZone, utcOffsetMinutes: offset.value } : undefined;
}

export function useTimeZone(): MainTimeZone {
  const { enableTimeZoneV2, forceMainTimeZone } = useFeatureSet();
  const v1Zone = useUserSetting('timeZone');
  const v2Id = useUserSetting('timeZoneIdV2');
  const weekStart = useUserSetting('weekStart');
  return useMemo(() => {
    const startDay = weekStart ?? v1Zone?.startDayOfWeek ?? 0;
    const zone =
      forceMainTimeZone ??
      resolveAccountTimeZone({ timeZone: v1Zone, timeZoneIdV2: v2Id }, enableTimeZoneV2 === true);
    return { ...zone, startDayOfWeek: isWeekday(startDay) ? startDay : 0 };
  }, [enableTimeZoneV2, forceMainTimeZone, v1Zone, v2Id, weekStart]);
}

export function useExtraTimeZone(): SafeTimeZoneInfo | undefined {
  const { enableTimeZoneV2 } = useFeatureSet();
  const v1Id = useUserSetting('extraTimeZoneId');
  const v2Id = useUserSetting('extraTimeZoneIdV2');
  // An empty V2 id means that the user has hidden the zone; only a missing one falls back.
  const id = enableTimeZoneV2 ? (v2Id ?? v1Id) : v1Id;
  return useMemo(() => resolveTimeZoneId(id), [id]);
}

/** The ids of the zones that the user can choose from. */
export function useTimeZoneList(): readonly string[] {
  const { enableTimeZoneV2 } = useFeatureSet();
  return useMemo(
    () =>
      enableTimeZoneV2 ? TimeZoneV2ConfigList.map(({ timeZoneId }) => timeZoneId) : TimeZoneIdList,
    [enableTimeZoneV2],
  );
}
