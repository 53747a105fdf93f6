import type { NewFeatureInfo } from 'corvane-request-routes';
import { readWithRetries } from 'corvane-utils';
import { useEffect, useMemo, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { createUserCache, type GetUserSettingField } from '../createUserCache.ts';

type Reminder = NewFeatureInfo & { isRead: boolean; hasPoppedUp: boolean };

/** Compares the service's latest announcement with what this user has seen on this device. */
export function useNewFeatureReminder({
  skip,
  getUserSettingField,
}: {
  skip: boolean;
  getUserSettingField: GetUserSettingField;
}) {
  const { noticeSDK } = useCoreSDK();
  const [reminder, setReminder] = useState<Reminder>();
  const versions = useMemo(
    () => ({
      isRead: createUserCache('newFeatureReadVersion', getUserSettingField),
      hasPoppedUp: createUserCache('newFeaturePopupVersion', getUserSettingField),
    }),
    [getUserSettingField],
  );

  useEffect(() => {
    if (skip) return;
    const unmounted = new AbortController();
    const { signal } = unmounted;
    void readWithRetries(noticeSDK.getWebMailNewFeatureInfo, { signal }).then(async (result) => {
      const info = result.isOk() ? result.value?.newFeature : undefined;
      if (!info || !/^https?:\/\//i.test(info.url)) return;
      const isRead = (await versions.isRead.getValue()).value === info.version;
      const hasPoppedUp = (await versions.hasPoppedUp.getValue()).value === info.version;
      if (!signal.aborted) setReminder({ ...info, isRead, hasPoppedUp });
    });
    return () => {
      unmounted.abort();
      setReminder(undefined);
    };
  }, [skip, noticeSDK, versions]);

  const record = (flag: keyof typeof versions) =>
    reminder &&
    (async () => {
      setReminder((last) => last && { ...last, [flag]: true });
      await versions[flag].setValue(reminder.version);
    });

  return {
    url: reminder?.url,
    showRedDot: reminder?.isRead === false,
    autoPopup: Boolean(reminder?.autoPopup && !reminder.hasPoppedUp),
    clearRedDot: record('isRead'),
    setAutoPopoped: record('hasPoppedUp'),
  };
}
