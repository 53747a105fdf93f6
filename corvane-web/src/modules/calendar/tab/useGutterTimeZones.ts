import { dayjs, guessCurrentTimeZone, type SafeTimeZoneInfo } from 'corvane-utils';
import { useMemo } from 'react';
import { useExtraTimeZone, useTimeZone, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const getCityName = ({ timeZone }: SafeTimeZoneInfo) =>
  timeZone.slice(timeZone.lastIndexOf('/') + 1).replaceAll('_', ' ');

function hasSameClock(a: SafeTimeZoneInfo, b: SafeTimeZoneInfo): boolean {
  const year = new Date().getFullYear();
  return [Date.now(), Date.UTC(year, 0), Date.UTC(year, 6)].every(
    (time) => dayjs.safeTz(time, a).utcOffset() === dayjs.safeTz(time, b).utcOffset(),
  );
}

/**
 * The user's extra zone and main zone. The device's comes first when it is neither, since the days
 * of the grid and the times on its events follow that one.
 */
export function useGutterTimeZones() {
  const { t } = useTranslation();
  const main = useTimeZone();
  const extra = useExtraTimeZone();
  const extraTitle = useUserSetting('extraTimeZoneDesc');
  return useMemo(() => {
    const columns = [
      ...(extra ? [{ zone: extra, title: extraTitle || getCityName(extra) }] : []),
      { zone: main, title: getCityName(main) },
    ];
    const device = guessCurrentTimeZone();
    if (!columns.some(({ zone }) => hasSameClock(zone, device))) {
      columns.unshift({ zone: device, title: t('calendar.gutter.device') });
    }
    return { zones: columns.map(({ zone }) => zone), titles: columns.map(({ title }) => title) };
  }, [main, extra, extraTitle, t]);
}
