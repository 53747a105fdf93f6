import { useMemo, useRef, useState } from 'react';
import {
  createTimeZoneUpdater,
  useAllCoreSdks,
  useCoreSDK,
  useFeatureSet,
  useShowError,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { describeTimeZone } from '#web/service/timeZone/index.ts';
import { createUserCache } from '../createUserCache.ts';
import { CornerNotice } from './CornerNotice.tsx';
import {
  getDeviceTimeZoneCheckResult,
  type TimeZoneMismatch,
} from './getDeviceTimeZoneCheckResult.ts';

/** Offers to move the user's mailboxes to the device's time zone, once per zone that the device enters. */
export function useCheckDeviceTimeZone() {
  const { t } = useTranslation();
  const { deps, settingsSDK } = useCoreSDK();
  const { getUserSettingField } = deps;
  const { enableTimeZoneV2, enableTimeZoneChangeReminderSetting } = useFeatureSet();
  const sdks = useAllCoreSdks();
  const showError = useShowError();
  const [mismatch, setMismatch] = useState<TimeZoneMismatch>();
  const generation = useRef(0);
  const lastChecked = useMemo(
    () => createUserCache('lastRemindDeviceTimeZoneId', getUserSettingField),
    [getUserSettingField],
  );

  async function getMailTimeZoneId() {
    const [v2Id, id, record] = await Promise.all([
      getUserSettingField('timeZoneIdV2'),
      getUserSettingField('timeZoneId'),
      getUserSettingField('timeZone'),
    ]);
    return (enableTimeZoneV2 && v2Id) || id || record?.id;
  }

  async function isReminderOff() {
    if (!enableTimeZoneChangeReminderSetting) return false;
    const keys = ['disableTimeZoneChangeReminder'] as const;
    const settings = await settingsSDK.settingsV2.get(keys, { useCache: true });
    return settings.isOk() && settings.value.disableTimeZoneChangeReminder === true;
  }

  async function checkDeviceTimeZone() {
    const current = ++generation.current;
    const result = await getDeviceTimeZoneCheckResult({
      deviceTimeZoneId: Intl.DateTimeFormat().resolvedOptions().timeZone,
      getLastChecked: lastChecked.getValue,
      getMailTimeZoneId,
      t,
    });
    const shouldAsk = result.type === 'mismatched' && !(await isReminderOff());
    if (current !== generation.current) return;
    setMismatch(shouldAsk ? result : undefined);
    if (result.type === 'matchesMail') await lastChecked.setValue(result.deviceTimeZoneId);
  }

  function close({ deviceTimeZoneId }: TimeZoneMismatch) {
    generation.current++;
    setMismatch(undefined);
    void lastChecked.setValue(deviceTimeZoneId);
  }

  async function submit(accepted: TimeZoneMismatch) {
    const zone = { timeZoneId: accepted.deviceTimeZoneId };
    // The mailbox of somebody else stays with its owner, who may be elsewhere.
    const own = sdks.filter(
      ({ globalConfigSDK }) =>
        !globalConfigSDK.getUserSettingRM().value.userSetting.delegateLoginEmail,
    );
    const saves = await Promise.all(
      own.map((sdk) => createTimeZoneUpdater(sdk).updateTimeZone(zone)),
    );
    const failure = saves.find((saved) => saved.isErr());
    if (failure?.isErr()) showError(failure.value, 'setting.failedToSaveMsg');
    else close(accepted);
  }

  const ctxHolder = mismatch && (
    <DeviceTimeZoneNotMatchNoticeModal
      {...mismatch}
      onClose={() => close(mismatch)}
      onSubmit={() => submit(mismatch)}
    />
  );
  return { checkDeviceTimeZone, ctxHolder };
}

function DeviceTimeZoneNotMatchNoticeModal({
  deviceTimeZoneId,
  mailTimeZoneDisplayName,
  onClose,
  onSubmit,
}: TimeZoneMismatch & { onClose: () => void; onSubmit: () => void }) {
  const { t } = useTranslation();
  return (
    <CornerNotice
      title={t('notice.timeZone.title')}
      okText={t('notice.timeZone.change')}
      cancelText={t('notice.timeZone.keep')}
      onOk={onSubmit}
      onCancel={onClose}
    >
      {t('notice.timeZone.prompt', {
        device: describeTimeZone(deviceTimeZoneId, t),
        mailbox: mailTimeZoneDisplayName,
      })}
    </CornerNotice>
  );
}
