import { CorVaneButton } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { FieldError } from '../shared/FieldError.tsx';
import { Actions, LoginFrame } from '../shared/LoginFrame.tsx';

/** Says why a login has failed, and leads back to the beginning. */
export function LoginFailedPage({ code, message }: { code: string; message: string }) {
  const { t } = useTranslation();
  return (
    <LoginFrame title={t('desktop.login.failed.title')}>
      <FieldError message={message} code={code} />
      <Actions>
        <CorVaneButton
          type="primary"
          autoFocus
          onClick={() => norvo.login.returnToInitialLoginPage()}
        >
          {t('desktop.login.failed.back')}
        </CorVaneButton>
      </Actions>
    </LoginFrame>
  );
}
