import { CorVaneButton } from 'corvane-component';
import { GlobalErrCode } from 'corvane-err-utils';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { FieldError } from '../shared/FieldError.tsx';
import { Actions, LoginFrame } from '../shared/LoginFrame.tsx';

/** Says why a login has failed, and leads back to the beginning. */
export function LoginFailedPage({ code, message }: { code: string; message: string }) {
  const { t } = useTranslation();
  const isDiskFull = code === GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE;
  return (
    <LoginFrame title={t(isDiskFull ? 'desktop.updater.diskFull' : 'desktop.login.failed.title')}>
      <FieldError message={isDiskFull ? t('desktop.updater.diskFull.hint') : message} code={code} />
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
