import { CorVaneButton } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { BusyStatus } from '../shared/BusyStatus.tsx';
import { Actions, LoginFrame } from '../shared/LoginFrame.tsx';

/** Stands while the login of an earlier start is resumed. */
export function LoginingPage({ email }: { email: string }) {
  const { t } = useTranslation();
  return (
    <LoginFrame title={t('desktop.login.title')}>
      <BusyStatus hint={email}>{t('desktop.login.resuming')}</BusyStatus>
      <Actions>
        <CorVaneButton type="text" onClick={() => norvo.login.returnToInitialLoginPage()}>
          {t('desktop.login.otherAccount')}
        </CorVaneButton>
      </Actions>
    </LoginFrame>
  );
}
