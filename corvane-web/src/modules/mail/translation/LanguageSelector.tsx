import { Spin } from 'antd';
import type { ReactElement } from 'react';
import { styled } from 'styled-components';
import { ErrorMessage } from '#web/components/feedback/ErrorMessage.tsx';
import { Select } from '#web/components/index.ts';
import type { TranslatorLanguage, useTranslatorSupportedLanguages } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../shared/LinkButton.ts';

const Notice = styled.div`
  display: grid;
  justify-items: center;
  gap: 8px;
  max-width: 280px;
  padding: 12px;
`;

export function LanguageSelector({
  label,
  value,
  onChange,
  languages: { result, refetch },
  extraLanguage,
}: {
  label: string;
  value: string | undefined;
  onChange: (language: string) => void;
  languages: ReturnType<typeof useTranslatorSupportedLanguages>;
  extraLanguage?: TranslatorLanguage;
}) {
  const { t } = useTranslation();
  const list = [...(extraLanguage ? [extraLanguage] : []), ...(result?.isOk() ? result.value : [])];

  function dropdownRender(menu: ReactElement) {
    if (!result) {
      return (
        <Notice>
          <Spin size="small" />
        </Notice>
      );
    }
    if (!result.isErr()) return menu;
    const { code, message } = result.value;
    return (
      <Notice>
        <div role="alert">
          <ErrorMessage code={code} message={message || t('misctext.loadFailed')} t={t} />
        </div>
        <LinkButton onClick={refetch}>{t('misctext.retry')}</LinkButton>
      </Notice>
    );
  }

  return (
    <Select
      aria-label={label}
      size="small"
      value={value}
      onChange={onChange}
      options={list.map(({ language, name }) => ({ value: language, label: name }))}
      popupMatchSelectWidth={false}
      popupRender={dropdownRender}
      virtual={false}
      style={{ minWidth: 96 }}
    />
  );
}
