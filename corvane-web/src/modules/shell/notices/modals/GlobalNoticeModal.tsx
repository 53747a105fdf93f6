import { useEffect, useEffectEvent } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useBanNotice } from './useBanNotice.tsx';
import { useCheckDeviceTimeZone } from './useCheckDeviceTimeZone.tsx';
import { useMailMigrationNotice } from './useMailMigrationNotice.ts';

const banCheckDelayMs = 3000;

/** The notices that appear unasked: a ban, a running migration, and another time zone. */
export function GlobalNoticeModal() {
  const isZoneForced = useFeatureSet().forceMainTimeZone !== undefined;
  const { checkBanStatusAndShowNoticeIfBanned, ctxHolder: banHolder } = useBanNotice();
  const { checkDeviceTimeZone, ctxHolder: timeZoneHolder } = useCheckDeviceTimeZone();
  useMailMigrationNotice();

  useEffect(() => {
    const unmounted = new AbortController();
    const check = () => checkBanStatusAndShowNoticeIfBanned(unmounted.signal);
    const timer = setTimeout(check, banCheckDelayMs);
    return () => {
      unmounted.abort();
      clearTimeout(timer);
    };
  }, [checkBanStatusAndShowNoticeIfBanned]);

  const checkTimeZone = useEffectEvent(checkDeviceTimeZone);
  useEffect(() => {
    if (isZoneForced) return;
    void checkTimeZone();
    const checkIfVisible = () => document.visibilityState === 'visible' && checkTimeZone();
    document.addEventListener('visibilitychange', checkIfVisible);
    return () => document.removeEventListener('visibilitychange', checkIfVisible);
  }, [isZoneForced]);

  return (
    <>
      {banHolder}
      {timeZoneHolder}
    </>
  );
}
