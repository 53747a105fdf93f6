import { useState } from 'react';
import { styled } from 'styled-components';
import type { PreferencePageParams } from '#common/pageParams/index.ts';
import { useAppLanguage } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DialogFrame } from '../shared/DialogFrame.tsx';
import { FieldError } from '../shared/FieldError.tsx';
import { DesktopSwitchRow } from './DesktopSwitchRow.tsx';
import { LanguageList } from './LanguageList.tsx';

const Switches = styled.div`
  display: grid;
  gap: 4px;
  margin-top: 8px;

  &:empty {
    display: none;
  }
`;

/** Settings of the application on this machine; every change applies at once. */
export function PreferencePage({
  supportedLangs,
  supportOpenAtLogin,
  supportHideStatusBarIcon,
}: PreferencePageParams) {
  const { t } = useTranslation();
  const { current, changeAppLanguage } = useAppLanguage();
  const [errorCode, setErrorCode] = useState<string>();

  async function changeLanguage(language: string) {
    const changed = await changeAppLanguage(language);
    setErrorCode(changed.isErr() ? changed.value.code : undefined);
  }

  return (
    <DialogFrame title={t('preference.title')}>
      <LanguageList
        label={t('preference.language')}
        languages={supportedLangs}
        value={current.language.key}
        onChange={changeLanguage}
      />
      {errorCode && <FieldError message={t('preference.saveFailed')} code={errorCode} />}
      <Switches>
        {supportOpenAtLogin && <DesktopSwitchRow name="openAtLogin" />}
        {supportHideStatusBarIcon && <DesktopSwitchRow name="hideStatusBarIcon" />}
      </Switches>
    </DialogFrame>
  );
}
