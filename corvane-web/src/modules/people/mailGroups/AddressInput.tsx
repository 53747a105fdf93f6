import { Input, type InputProps } from 'antd';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Line = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr) auto;
  align-items: center;
  gap: 8px;
`;

/** The local part of an email address, before a fixed domain. */
export function AddressInput({ domain, ...input }: InputProps & { domain: string }) {
  const { t } = useTranslation();
  return (
    <Line>
      <Input
        {...input}
        aria-label={t('contact.mailgroup.basic.settings.address')}
        spellCheck={false}
      />
      <span>@{domain}</span>
    </Line>
  );
}
