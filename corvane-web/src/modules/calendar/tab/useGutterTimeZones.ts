import type { SafeTimeZoneInfo } from 'corvane-utils';
import { useMemo } from 'react';
import { useExtraTimeZone, useTimeZone, useUserSetting } from '#web/hooks/index.ts';

const getCityName = ({ timeZone }: SafeTimeZoneInfo) =>
  timeZone.slice(timeZone.lastIndexOf('/') + 1).replaceAll('_', ' ');

/** The user's extra zone, and the main zone, which the grid follows. */
export function useGutterTimeZones() {
  const main = useTimeZone();
  const extra = useExtraTimeZone();
  const extraTitle = useUserSetting('extraTimeZoneDesc');
  return useMemo(
    () => ({
      zones: extra ? [extra, main] : [main],
      titles: [...(extra ? [extraTitle || getCityName(extra)] : []), getCityName(main)],
    }),
    [main, extra, extraTitle],
  );
}
