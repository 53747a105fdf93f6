import { type ComponentProps, type ComponentType, createElement } from 'react';
import { useFeatureSet, useGlobalEnv } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  createAccountPage,
  SettingsBlockTitleV2,
  SettingsDescription,
  SettingsPage,
} from '../../frame/index.ts';
import { ClientPassword } from '../clientPasswords/ClientPassword.tsx';
import { Authenticators } from './Authenticators.tsx';
import { CancelAccount } from './CancelAccount.tsx';
import { LoginPassword } from './LoginPassword.tsx';
import { RiskLoginNotification } from './RiskLoginNotification.tsx';
import { SecurityManagement } from './SecurityManagement.tsx';
import { SecurityMobile } from './SecurityMobile.tsx';
import { SecurityQuestions } from './SecurityQuestions.tsx';
import { WechatBinding } from './WechatBinding.tsx';

function SignInTitle() {
  const { t } = useTranslation();
  return (
    <SettingsBlockTitleV2>
      {t('setting.accountAndSecurity.securityInfo.securityInfoManagement')}
    </SettingsBlockTitleV2>
  );
}

function DefaultSecurityInfoAction() {
  const { riskLoginNotificationEnable, disableClientPassword } = useFeatureSet();
  const hasSecurityMobile = useGlobalEnv('booleanConfigV2')?.securityMobileEnable;
  return (
    <>
      <SignInTitle />
      <LoginPassword />
      {hasSecurityMobile && <SecurityMobile />}
      <SecurityQuestions />
      <SecurityManagement />
      {riskLoginNotificationEnable && <RiskLoginNotification />}
      <WechatBinding />
      {!disableClientPassword && <ClientPassword />}
      <Authenticators />
    </>
  );
}

/** These accounts sign in through another system, which manages their password. */
function SennickSecurityInfoAction() {
  const { riskLoginNotificationEnable, disableClientPassword } = useFeatureSet();
  return (
    <>
      <SignInTitle />
      {riskLoginNotificationEnable && <RiskLoginNotification />}
      <CancelAccount />
      {!disableClientPassword && <ClientPassword />}
    </>
  );
}

function BasicSecurityInfoAction(clientPassword: ComponentProps<typeof ClientPassword>) {
  const { riskLoginNotificationEnable, disableClientPassword } = useFeatureSet();
  return (
    <>
      {riskLoginNotificationEnable && (
        <>
          <SignInTitle />
          <RiskLoginNotification />
        </>
      )}
      {!disableClientPassword && <ClientPassword {...clientPassword} />}
    </>
  );
}

function PallMailClientPasswordPrompt() {
  const { t } = useTranslation();
  return (
    <SettingsDescription>
      {t('setting.accountAndSecurity.securityInfo.pallMailClientPassword.prompt')}
    </SettingsDescription>
  );
}

function PallwickEnterpriseMailSecurityInfoAction() {
  return <BasicSecurityInfoAction hideSwitch subTitle={<PallMailClientPasswordPrompt />} />;
}

const views = new Map<string | undefined, ComponentType>([
  ['default', DefaultSecurityInfoAction],
  ['sennick', SennickSecurityInfoAction],
  ['pallwickEnterpriseMail', PallwickEnterpriseMailSecurityInfoAction],
]);

export const AccountSecurity = createAccountPage(
  'setting.accountAndSecurity.securityInfo',
  function AccountSecurityContent(page) {
    const view =
      views.get(useGlobalEnv('stringConfig')?.securityCustomView) ?? BasicSecurityInfoAction;
    return <SettingsPage {...page} content={createElement(view)} />;
  },
);
