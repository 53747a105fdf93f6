import { Input } from 'antd';
import { CorVaneCheckbox } from 'corvane-component';
import type { ConfidentialMailConfig } from 'corvane-core-sdk';
import { useId, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneModal, Select } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const minPasswordLength = 6;
const never = 0;
const expiryChoices = [1, 7, 30, 90, 365];

const Form = styled.div`
  display: flex;
  flex-direction: column;
  gap: 16px;

  p {
    margin: 0;
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

const Row = styled.div`
  display: flex;
  align-items: center;
  gap: 12px;
`;

const Password = styled.div`
  margin: -8px 0 0 24px;
`;

const Hint = styled.div<{ $isError: boolean }>`
  margin-top: 4px;
  color: ${({ theme, $isError }) => ($isError ? theme.colorTextError : theme.colorTextTertiary)};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

export interface ConfidentialSettingModalProps {
  defaultValue: ConfidentialMailConfig | undefined;
  disablePasswordSetting: boolean;
  open: boolean;
  onOk: (config: ConfidentialMailConfig) => void;
  onCancel: () => void;
  afterClose: () => void;
}

export function ConfidentialSettingModal({
  defaultValue,
  disablePasswordSetting,
  onOk,
  ...dialog
}: ConfidentialSettingModalProps) {
  const { t } = useTranslation();
  const id = useId();
  const [operationForbidden, setForbidden] = useState(defaultValue?.operationForbidden ?? true);
  const [days, setDays] = useState(defaultValue?.expiresInDays ?? never);
  const [hasPassword, setHasPassword] = useState(
    !disablePasswordSetting && Boolean(defaultValue?.passwordProtected),
  );
  const [password, setPassword] = useState(defaultValue?.password ?? '');
  const [wasSubmitted, setWasSubmitted] = useState(false);
  const isPasswordTooShort = hasPassword && password.length < minPasswordLength;
  const showsError = wasSubmitted && isPasswordTooShort;

  function submit() {
    setWasSubmitted(true);
    if (isPasswordTooShort) return;
    onOk({
      operationForbidden,
      ...(days !== never && { expiresInDays: days }),
      ...(hasPassword && { passwordProtected: true, password }),
    });
  }

  return (
    <CorVaneModal
      {...dialog}
      size="S"
      titleOption={{ title: t('compose.set.confidential.mail'), closable: true }}
      onOk={submit}
    >
      <Form>
        <p>{t('compose.confidential.intro')}</p>
        <Row>
          <label htmlFor={`${id}-expiry`}>{t('compose.confidential.expiry')}</label>
          <Select
            id={`${id}-expiry`}
            style={{ width: 160 }}
            value={days}
            onChange={setDays}
            options={[
              { value: never, label: t('compose.confidential.expiry.never') },
              ...expiryChoices.map((count) => ({
                value: count,
                label: t('compose.confidential.expiry.days', { count }),
              })),
            ]}
          />
        </Row>
        <CorVaneCheckbox
          checked={operationForbidden}
          onChange={({ target }) => setForbidden(target.checked)}
        >
          {t('compose.confidential.forbid')}
        </CorVaneCheckbox>
        <CorVaneCheckbox
          checked={hasPassword}
          disabled={disablePasswordSetting}
          onChange={({ target }) => setHasPassword(target.checked)}
        >
          {t('compose.confidential.password.require')}
        </CorVaneCheckbox>
        {hasPassword && (
          <Password>
            <Input.Password
              autoFocus
              autoComplete="off"
              aria-label={t('compose.confidential.password')}
              aria-describedby={`${id}-hint`}
              aria-invalid={showsError}
              status={showsError ? 'error' : undefined}
              value={password}
              onChange={({ target }) => setPassword(target.value)}
              onPressEnter={submit}
            />
            <Hint id={`${id}-hint`} $isError={showsError}>
              {t('compose.confidential.password.hint', { length: minPasswordLength })}
            </Hint>
          </Password>
        )}
      </Form>
    </CorVaneModal>
  );
}
