import { focusRingCss } from 'corvane-component';
import { type ChangeEvent, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import type { PreferencePageParams } from '#common/pageParams/index.ts';
import { useAppLanguage } from '#web/hooks/index.ts';
import { FieldError } from '../shared/FieldError.tsx';
import { DesktopSwitchRow } from './DesktopSwitchRow.tsx';

const Page = styled.main`
  display: flex;
  flex-direction: column;
  gap: 12px;
  box-sizing: border-box;
  min-height: 100vh;
  padding: 20px;
`;

const Label = styled.label`
  margin-bottom: -4px;
  font-weight: 500;
`;

const Select = styled.select`
  ${focusRingCss}
  height: 32px;
  padding: 0 8px;
  color: inherit;
  font: inherit;
  background: ${({ theme }) => theme.colorBackgroundDefault};
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusSecondary};
`;

/** Sets the application up on this machine; every change holds at once. */
export function PreferencePage({
  supportedLangs,
  supportOpenAtLogin,
  supportHideStatusBarIcon,
}: PreferencePageParams) {
  const { t } = useTranslation();
  const { current, changeAppLanguage } = useAppLanguage();
  const [errorCode, setErrorCode] = useState<string>();
  const id = useId();

  async function changeLanguage({ target }: ChangeEvent<HTMLSelectElement>) {
    const changed = await changeAppLanguage(target.value);
    setErrorCode(changed.isErr() ? changed.value.code : undefined);
  }

  return (
    <Page>
      <Label htmlFor={id}>{t('preference.language')}</Label>
      {/* The window is too small for a list of its own; the browser's reaches beyond it. */}
      <Select id={id} value={current.language.key} onChange={changeLanguage}>
        {supportedLangs.map(({ key, name }) => (
          <option key={key} value={key}>
            {name}
          </option>
        ))}
      </Select>
      {errorCode && <FieldError message={t('preference.saveFailed')} code={errorCode} />}
      {supportOpenAtLogin && <DesktopSwitchRow name="openAtLogin" />}
      {supportHideStatusBarIcon && <DesktopSwitchRow name="hideStatusBarIcon" />}
    </Page>
  );
}
