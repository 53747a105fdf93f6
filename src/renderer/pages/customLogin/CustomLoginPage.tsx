import { CorVaneButton } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { FieldError } from '../shared/FieldError.tsx';
import { Actions, Hint, LoginFrame } from '../shared/LoginFrame.tsx';
import { SignInProgress } from '../shared/SignInProgress.tsx';
import { useSignIn } from '../shared/useSignIn.ts';

const Reassurance = styled(Hint)`
  margin-top: auto;
`;

/** Leads the people of one organisation to its own sign-in page. */
export function CustomLoginPage({ domain }: { domain: string }) {
  const { t } = useTranslation();
  const { step, error, signIn } = useSignIn();
  return (
    <LoginFrame title={t('desktop.login.title')}>
      {step ? (
        <SignInProgress step={step} />
      ) : (
        <>
          {error && <FieldError {...error} />}
          <Actions>
            <CorVaneButton
              type="primary"
              autoFocus
              onClick={() => signIn({ method: 'domain', domain })}
            >
              {t('desktop.login.organisation', { domain })}
            </CorVaneButton>
          </Actions>
          <Reassurance>{t('desktop.login.hint')}</Reassurance>
        </>
      )}
    </LoginFrame>
  );
}
