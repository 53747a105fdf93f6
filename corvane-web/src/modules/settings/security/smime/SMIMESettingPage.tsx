import { useState } from 'react';
import { SpinLoading } from '#web/components/index.ts';
import { useIsUserSettingReady, useSendersInfo, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsDescription,
  SettingsFormItemV2,
  SettingsPage,
  SettingsSelect,
} from '../../frame/index.ts';
import { SMIMEIdentityManagement } from './SMIMEIdentityManagement.tsx';

function SMIMESettingInternal({ defaultSenderEmail }: { defaultSenderEmail: string }) {
  const { t } = useTranslation();
  const { alias, pop, mailBehalf } = useSendersInfo();
  const [sendEmail, setSendEmail] = useState(defaultSenderEmail);
  const emails = new Set([...alias, ...pop, ...mailBehalf].map(({ email }) => email)).add(
    defaultSenderEmail,
  );
  return (
    <div style={{ maxWidth: 600 }}>
      <SettingsFormItemV2 label={t('misctext.emailAddress')}>
        <SettingsSelect
          width="100%"
          options={[...emails].map((value) => ({ value, label: value }))}
          value={sendEmail}
          onChange={setSendEmail}
        />
      </SettingsFormItemV2>
      <SMIMEIdentityManagement key={sendEmail} sendEmail={sendEmail} />
    </div>
  );
}

export function SMIMESettingPage() {
  const { t } = useTranslation();
  const isReady = useIsUserSettingReady();
  const email = useUserSetting('email');
  const defaultSenderEmail = useUserSetting('defaultSenderEmail') || email;
  const content = (
    <>
      <SettingsDescription>{t('setting.mailSettings.smime.desc')}</SettingsDescription>
      {isReady && defaultSenderEmail ? (
        <SMIMESettingInternal defaultSenderEmail={defaultSenderEmail} />
      ) : (
        <SpinLoading size="large" />
      )}
    </>
  );
  return <SettingsPage title={t('setting.mailSettings.smime')} content={content} />;
}
