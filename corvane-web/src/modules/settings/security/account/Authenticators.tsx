import { CorVaneButton } from 'corvane-component';
import type { OtpMethod } from 'corvane-request-routes';
import { useCoreSDK, useFormatTime } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  actionsColumn,
  SettingsBlockTitleV2,
  SettingsDescription,
  SettingsTable,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { useOtpList } from '../modelHooks.ts';
import { useVerifyBeforeSensitiveOperation } from '../verification/index.ts';

export function Authenticators() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { value, reload } = useOtpList();
  const { check, confirm } = useSettingsFeedback();
  const { formatDate } = useFormatTime();
  const { verify, modalPlaceholder } = useVerifyBeforeSensitiveOperation();

  async function remove({ id, name }: OtpMethod) {
    if (!(await confirm(t('setting.security.otp.remove.confirm', { name }), t('misctext.remove'))))
      return;
    if ((await verify()).isSuccess)
      check(await settingsSDK.removeOtp({ id }), 'misctext.removeFailure');
  }

  return (
    <>
      <SettingsBlockTitleV2>{t('setting.security.otp')}</SettingsBlockTitleV2>
      <SettingsDescription>{t('setting.security.otp.description')}</SettingsDescription>
      <SettingsTable<OtpMethod, string>
        aria-label={t('setting.security.otp')}
        rowKey={({ id }) => id}
        dataSource={value.otpList}
        loading={value.isLoading}
        error={value.error}
        reload={reload}
        columns={[
          { key: 'name', title: t('misctext.name'), ellipsis: true, render: ({ name }) => name },
          {
            key: 'created',
            title: t('setting.security.created'),
            width: 300,
            render: ({ createTime }) => formatDate(createTime),
          },
          actionsColumn(t, 190, (method) => (
            <CorVaneButton type="link" danger onClick={() => remove(method)}>
              {t('misctext.remove')}
            </CorVaneButton>
          )),
        ]}
      />
      {modalPlaceholder}
    </>
  );
}
