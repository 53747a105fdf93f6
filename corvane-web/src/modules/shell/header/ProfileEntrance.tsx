import { CorVaneButton, HeaderIconButton, LogoutIcon } from 'corvane-component';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import { type DesktopAccountInfo, useAccountManagement } from '#web/hooks/index.ts';
import { AccountInitials, MultiAccountTipsConnected } from '#web/modules/accounts/index.ts';
import { HeaderPanel } from './HeaderPanel.tsx';

const Profile = styled.div`
  display: flex;
  flex-direction: column;
  align-items: center;
  width: 280px;
  margin-bottom: 8px;
  padding: 12px 8px 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  overflow-wrap: anywhere;
  text-align: center;

  strong {
    margin-top: 12px;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }

  small {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: 13px;
  }
`;

/** The avatar at the end of the header, which opens the account panel. */
export function ProfileEntrance() {
  const { t } = useTranslation();
  const { isMultiAccount, accounts, primaryAccountId, accountActions } = useAccountManagement();
  const account = accounts.find(({ accountId }) => accountId === primaryAccountId) ?? accounts[0];
  if (!account) return null;

  const content = isMultiAccount ? (
    <MultiAccountTipsConnected
      accounts={accounts}
      primaryAccountId={primaryAccountId}
      {...accountActions}
    />
  ) : (
    <AccountTips
      account={account}
      onQuit={() => accountActions.onLogoutAccount(account.accountId)}
    />
  );
  return (
    <HeaderPanel label={t('shell.accounts')} content={content}>
      <HeaderIconButton
        size={36}
        title={account.displayName || account.email}
        aria-haspopup="dialog"
        icon={<AccountInitials account={account} size={28} />}
      />
    </HeaderPanel>
  );
}

function AccountTips({ account, onQuit }: { account: DesktopAccountInfo; onQuit: () => void }) {
  const { t } = useTranslation();
  return (
    <>
      <Profile>
        <AccountInitials account={account} size={56} />
        <strong>{account.displayName}</strong>
        <small>{account.email}</small>
      </Profile>
      <CorVaneButton block type="text" icon={<LogoutIcon />} onClick={onQuit}>
        {t('account.logout')}
      </CorVaneButton>
    </>
  );
}
