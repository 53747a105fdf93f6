import { useReactiveValue } from 'corvane-component';
import { AutoReplyMaxLength } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { dayjs } from 'corvane-utils';
import { useState } from 'react';
import { DateTimePicker } from '#web/components/dateTime/DateTimePicker.tsx';
import { concatDateWithTime, splitDateAndTime } from '#web/components/dateTime/timeOfDay.ts';
import { useCoreSDK, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  createAccountPage,
  Loading,
  type SaveResult,
  SettingsFieldset,
  SettingsFormItemV2,
  SettingsLoadError,
  SettingsPage,
  SettingsRadioGroup,
  SettingsSaveBar,
  SettingsSwitch,
  SettingsTextArea,
  useSettingsForm,
} from '../frame/index.ts';
import { type AutoReplyForm, toAutoReplyForm, toAutoReplySettings } from './autoReplyForm.ts';

function useAutoReplyModel() {
  const model = useCoreSDK().settingsSDK.getAutoReplyRM();
  return { model, ...useReactiveValue(model).value };
}

function ReplyFields({
  form,
  change,
}: {
  form: AutoReplyForm;
  change: (changes: Partial<AutoReplyForm>) => void;
}) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  function renderMoment(moment: 'autoReplyBegin' | 'autoReplyEnd') {
    const value = concatDateWithTime(form[`${moment}Date`], form[`${moment}Time`], timeZone);
    const offset = dayjs.safeTz(value, timeZone).utcOffset();
    const isOtherZone = offset !== -new Date(value).getTimezoneOffset();
    return (
      <SettingsFormItemV2
        label={t(`setting.autoReply.${moment}`)}
        description={
          isOtherZone && t('calendar.compose.event.timeZone', { zone: timeZone.timeZone })
        }
      >
        <DateTimePicker
          name={t(`setting.autoReply.${moment}`)}
          style={{ flexWrap: 'wrap' }}
          value={value}
          timeZone={timeZone}
          onChange={(timestamp) => {
            const { date, time } = splitDateAndTime(timestamp, timeZone);
            change({ [`${moment}Date`]: date, [`${moment}Time`]: time });
          }}
        />
      </SettingsFormItemV2>
    );
  }
  return (
    <>
      {renderMoment('autoReplyBegin')}
      {renderMoment('autoReplyEnd')}
      <SettingsFormItemV2 label={t('setting.autoReply.text')}>
        <SettingsTextArea
          rows={6}
          style={{ maxWidth: 560 }}
          placeholder={t('setting.autoReply.defaultText')}
          value={form.autoReplyContent}
          onChange={({ target }) => change({ autoReplyContent: target.value })}
        />
      </SettingsFormItemV2>
      <SettingsFormItemV2 label={t('setting.autoReply.recipients')} showDivider={false}>
        <SettingsRadioGroup
          options={[
            { value: false, label: t('setting.autoReply.everyone') },
            { value: true, label: t('setting.autoReply.onlyContacts') },
          ]}
          value={form.onlyReplyToContacts}
          onChange={(onlyReplyToContacts) => change({ onlyReplyToContacts })}
        />
      </SettingsFormItemV2>
    </>
  );
}

const isPast = (timestamp: number) => timestamp <= Date.now();

function AutoReplySettingContent(page: AccountPageProps) {
  const { t } = useTranslation();
  const timeZone = useTimeZone();
  const [now] = useState(Date.now);
  const { model, autoReplySettings, isLoading, error } = useAutoReplyModel();
  const data =
    isLoading || error ? undefined : toAutoReplyForm(autoReplySettings, { timeZone, now });

  async function onSave(
    changes: Partial<AutoReplyForm>,
    { enabled }: AutoReplyForm,
  ): Promise<SaveResult<AutoReplyForm>> {
    const stored = await model.fetchStored();
    if (stored.isErr()) return { status: 'allFailed', error: stored.value };
    const latest = toAutoReplyForm(stored.value.autoReplySettings, { timeZone, now });
    const edited = { ...latest, ...changes, enabled };
    const defaultText = t('setting.autoReply.defaultText');
    const settings = toAutoReplySettings(edited, { timeZone, defaultText });
    const isOver = settings.autoReplyBegin < settings.autoReplyEnd && isPast(settings.autoReplyEnd);
    if (edited.enabled && isOver) {
      const code = GlobalErrCode.AUTO_REPLY_SET_AUTO_REPLY_FAILED_ENDTIME_IS_EARLIER;
      const message = t('setting.autoReply.periodOver');
      return { status: 'allFailed', error: { code, message, reason: 'The period is over.' } };
    }
    const saved = await (edited.enabled
      ? model.enableAutoReply(settings)
      : model.disableAutoReply());
    if (saved.isOk()) return { status: 'success', message: saved.value.msg };
    const ownMessages: Record<string, string> = {
      [GlobalErrCode.AUTO_REPLY_SET_AUTO_REPLY_FAILED_ENDTIME_IS_EARLIER]: t(
        'setting.mailSettings.autoReply.endTimeEarlierPrompt',
      ),
      [GlobalErrCode.AUTO_REPLY_SET_AUTO_REPLY_FAILED_REPLY_CONTENT_TOO_LONG]: t(
        'setting.mailSettings.autoReply.replyContentTooLong',
        { max: AutoReplyMaxLength },
      ),
    };
    const failure = saved.value;
    return {
      status: 'allFailed',
      error: { ...failure, message: ownMessages[failure.code] ?? failure.message },
    };
  }

  const { current, change, submitting, saveBar } = useSettingsForm({
    data,
    onSave,
    backupId: 'autoReply',
  });
  if (!current) {
    const state = error ? (
      <SettingsLoadError error={error} reload={() => model.reload()} />
    ) : (
      <Loading />
    );
    return <SettingsPage {...page} content={state} />;
  }

  const content = (
    <SettingsFieldset disabled={submitting}>
      <SettingsFormItemV2
        label={t('setting.autoReply.enable')}
        description={t('setting.autoReply.description')}
      >
        <SettingsSwitch
          checked={current.enabled}
          onChange={(enabled) => change(enabled ? { enabled } : { ...data, enabled })}
        />
      </SettingsFormItemV2>
      <SettingsFieldset disabled={submitting || !current.enabled}>
        <ReplyFields form={current} change={change} />
      </SettingsFieldset>
    </SettingsFieldset>
  );
  return <SettingsPage {...page} content={content} footer={<SettingsSaveBar {...saveBar} />} />;
}

export const AutoReplySetting = createAccountPage(
  'settings.copy.mail.mail046001',
  AutoReplySettingContent,
);
