import { CorVaneCheckbox, useReactiveValue, useUnescapedTFunction } from 'corvane-component';
import { AutoReplyMaxLength } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import { useState } from 'react';
import { useCoreSDK, useTimeZone, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  createAccountPage,
  Loading,
  type SaveResult,
  SettingsDescription,
  SettingsField,
  SettingsFieldset,
  SettingsInline,
  SettingsInput,
  SettingsLoadError,
  SettingsPage,
  SettingsSaveBar,
  SettingsTextArea,
  useSettingsForm,
} from '../frame/index.ts';
import {
  type AutoReplyForm,
  hasWholePeriod,
  toAutoReplyForm,
  toAutoReplySettings,
} from './autoReplyForm.ts';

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
  const t = useUnescapedTFunction(useTranslation().t);
  const renderMoment = (moment: 'autoReplyBegin' | 'autoReplyEnd') => (
    <SettingsField label={t(`setting.autoReply.${moment}`)}>
      <SettingsInline>
        {(['Date', 'Time'] as const).map((part) => (
          <SettingsInput
            key={part}
            aria-label={t(`setting.autoReply.${moment}${part}`)}
            type={part.toLowerCase()}
            style={{ width: 156 }}
            value={form[`${moment}${part}`]}
            onChange={({ target }) => change({ [`${moment}${part}`]: target.value })}
          />
        ))}
      </SettingsInline>
    </SettingsField>
  );
  return (
    <div style={{ maxWidth: 640 }}>
      {renderMoment('autoReplyBegin')}
      {renderMoment('autoReplyEnd')}
      <SettingsField label={t('setting.autoReply.text')}>
        <SettingsTextArea
          rows={6}
          placeholder={t('setting.autoReply.defaultText')}
          value={form.autoReplyContent}
          onChange={({ target }) => change({ autoReplyContent: target.value })}
        />
      </SettingsField>
      <CorVaneCheckbox
        style={{ marginTop: 16 }}
        checked={form.onlyReplyToContacts}
        onChange={({ target }) => change({ onlyReplyToContacts: target.checked })}
      >
        {t('setting.autoReply.onlyContacts')}
      </CorVaneCheckbox>
    </div>
  );
}

function AutoReplySettingContent(page: AccountPageProps) {
  const t = useUnescapedTFunction(useTranslation().t);
  const { message } = useUserAgent();
  const timeZone = useTimeZone();
  const [now] = useState(Date.now);
  const { model, autoReplySettings, isLoading, error } = useAutoReplyModel();
  const data =
    isLoading || error ? undefined : toAutoReplyForm(autoReplySettings, { timeZone, now });

  async function onSave(
    _changes: unknown,
    edited: AutoReplyForm,
  ): Promise<SaveResult<AutoReplyForm>> {
    const defaultText = t('setting.autoReply.defaultText');
    const saved = await (edited.enabled
      ? model.enableAutoReply(toAutoReplySettings(edited, { timeZone, defaultText }))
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

  function validate(edited: AutoReplyForm) {
    const isValid = !edited.enabled || hasWholePeriod(edited);
    if (!isValid) void message.error(t('setting.autoReply.periodMissing'));
    return isValid;
  }

  const { current, change, submitting, saveBar } = useSettingsForm({ data, onSave, validate });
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
      <CorVaneCheckbox
        checked={current.enabled}
        onChange={({ target: { checked: enabled } }) =>
          change(enabled ? { enabled } : { ...data, enabled })
        }
      >
        {t('setting.autoReply.enable')}
      </CorVaneCheckbox>
      <SettingsDescription style={{ margin: '4px 0 20px 24px' }}>
        {t('setting.autoReply.description')}
      </SettingsDescription>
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
