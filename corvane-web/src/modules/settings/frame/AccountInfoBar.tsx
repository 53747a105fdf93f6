/*
 * Draws a settings page header with the email of the selected account and a dropdown for changing
 * to another. The selection belongs to the caller: the menu uses account ids as keys, and a click
 * passes the chosen id to the callback.
 */
import {
  CorVaneButton,
  DownArrowLOutlinedIcon,
  Dropdown,
  textEllipsisCss,
} from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import type { SignedInAccount } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsPageHeader } from './SettingsPage.tsx';

const Email = styled.span`
  ${textEllipsisCss}
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export function AccountInfoBar({
  title,
  accounts,
  selectedAccountId,
  onAccountChange,
}: {
  title: ReactNode;
  accounts: readonly SignedInAccount[];
  selectedAccountId: string;
  onAccountChange: (accountId: string) => void;
}) {
  const { t } = useTranslation();
  const selected = accounts.find(({ accountId }) => accountId === selectedAccountId);
  // An account that isn't in the list has no email to show, so its id takes that place.
  const name = selected?.email ?? selectedAccountId;
  return (
    <SettingsPageHeader title={title}>
      <Email title={name}>{name}</Email>
      <Dropdown
        trigger={['click']}
        placement="bottomRight"
        menu={{
          items: accounts.map(({ accountId, email }) => ({ key: accountId, label: email })),
          selectedKeys: [selectedAccountId],
          // Picking the account that is already selected does nothing, so the caller isn't asked
          // to switch needlessly.
          onClick: ({ key }) => key !== selectedAccountId && onAccountChange(key),
        }}
      >
        <CorVaneButton aria-haspopup="menu">
          {t('setting.accountInfoBar.switch')}
          <DownArrowLOutlinedIcon size={16} />
        </CorVaneButton>
      </Dropdown>
    </SettingsPageHeader>
  );
}
