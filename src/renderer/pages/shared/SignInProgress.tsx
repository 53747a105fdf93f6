import { CorVaneButton } from 'corvane-component';
import { useEffect } from 'react';
import { styled } from 'styled-components';
import type { SignInStep } from '#common/bridge/login.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';
import { BusyStatus } from './BusyStatus.tsx';
import { Actions } from './LoginFrame.tsx';

/** Far from the button that has begun the sign-in: a double click on that one cancels nothing. */
const Retreat = styled(Actions)`
  margin-top: auto;
`;

/** Says how far a sign-in has come, and lets the user change their mind. */
export function SignInProgress({ step }: { step: SignInStep }) {
  const { t } = useTranslation();
  const isElsewhere = step === 'inWindow' || step === 'inBrowser';

  // No button has the focus: whoever presses Enter once too often cancels nothing.
  useEffect(() => {
    const cancelOnEscape = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') void norvo.login.cancelSignIn();
    };
    addEventListener('keydown', cancelOnEscape);
    return () => removeEventListener('keydown', cancelOnEscape);
  }, []);

  return (
    <>
      <BusyStatus hint={isElsewhere && t(`desktop.login.step.${step}.hint`)}>
        {t(`desktop.login.step.${step}`)}
      </BusyStatus>
      {isElsewhere && (
        <Actions>
          <CorVaneButton onClick={() => norvo.login.showSignInPage()}>
            {t(`desktop.login.step.${step}.show`)}
          </CorVaneButton>
        </Actions>
      )}
      <Retreat>
        <CorVaneButton type="text" onClick={() => norvo.login.cancelSignIn()}>
          {t('desktop.login.cancel')}
        </CorVaneButton>
      </Retreat>
    </>
  );
}
