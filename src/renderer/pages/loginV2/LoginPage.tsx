import { Input, type InputRef } from 'antd';
import { CorVaneButton } from 'corvane-component';
import { isEmailAddress, trimAddress } from 'corvane-spec';
import { type FormEvent, useEffect, useId, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { FieldError } from '../shared/FieldError.tsx';
import { Hint, LoginFrame } from '../shared/LoginFrame.tsx';
import { SignInProgress } from '../shared/SignInProgress.tsx';
import { useSignIn } from '../shared/useSignIn.ts';

const Form = styled.form`
  display: flex;
  flex: 1;
  flex-direction: column;
  margin-top: 32px;

  label {
    margin-bottom: 8px;
    font-weight: 500;
  }

  .ant-input {
    height: 40px;
    font-size: ${({ theme }) => theme.fontSizeML};
  }

  .ant-btn {
    width: 100%;
    height: 40px;
    margin-top: 16px;
  }
`;

const Notice = styled(Hint)`
  margin-top: 8px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Reassurance = styled(Hint)`
  margin-top: auto;
  padding-top: 24px;
`;

/** Prompts for an email address, and continues to the mail service's own sign-in page. */
export function LoginPage({
  email = '',
  notice,
}: {
  email?: string | undefined;
  notice?: string | undefined;
}) {
  const { t } = useTranslation();
  const ids = { field: useId(), error: useId() };
  const field = useRef<InputRef>(null);
  const [address, setAddress] = useState(email);
  const [isInvalid, setIsInvalid] = useState(false);
  const { step, error, signIn, forgetError } = useSignIn();

  // Also when an attempt has ended: the user goes on where they began.
  useEffect(() => {
    if (!step) field.current?.focus({ cursor: 'all' });
  }, [step]);

  function submit(event: FormEvent) {
    event.preventDefault();
    const isAddress = isEmailAddress(trimAddress(address));
    setIsInvalid(!isAddress);
    if (isAddress) void signIn({ method: 'email', email: trimAddress(address) });
    else field.current?.focus();
  }

  const shownError = isInvalid ? { message: t('desktop.login.email.invalid') } : error;
  return (
    <LoginFrame title={t('desktop.login.title')}>
      {step ? (
        <>
          <Notice>{address}</Notice>
          <SignInProgress step={step} />
        </>
      ) : (
        <>
          {notice && <Notice>{notice}</Notice>}
          <Form onSubmit={submit} noValidate>
            <label htmlFor={ids.field}>{t('desktop.login.email.label')}</label>
            <Input
              id={ids.field}
              ref={field}
              type="text"
              inputMode="email"
              autoComplete="email"
              spellCheck={false}
              value={address}
              status={shownError && 'error'}
              aria-invalid={Boolean(shownError)}
              aria-describedby={shownError && ids.error}
              onChange={(event) => {
                setAddress(event.target.value);
                setIsInvalid(false);
                forgetError();
              }}
            />
            {shownError && <FieldError id={ids.error} {...shownError} />}
            <CorVaneButton type="primary" htmlType="submit">
              {t('desktop.login.continue')}
            </CorVaneButton>
            <Reassurance>{t('desktop.login.hint')}</Reassurance>
          </Form>
        </>
      )}
    </LoginFrame>
  );
}
