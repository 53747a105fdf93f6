/*
 * Picks one account to represent the window, shows it as an avatar button, and opens a panel whose
 * content depends on the state of the accounts. With multi-account support the panel manages all
 * accounts; otherwise it shows the full account tips once the account is ready, and before that a
 * reduced panel with little more than a way to quit.
 */
import { HeaderIconButton } from 'corvane-component';
import { MailAvatar } from '#web/components/index.ts';
import {
  type DesktopAccountInfo,
  useAccountManagement,
  useCoreSDK,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AccountInitials, MultiAccountTipsConnected } from '#web/modules/accounts/index.ts';
import { AccountTips, Profile, Quit } from './AccountTips.tsx';
import { HeaderPanel } from './HeaderPanel.tsx';

type AccountProps = { account: DesktopAccountInfo };

const Initials = ({ account }: AccountProps) => <AccountInitials account={account} size={28} />;

function PictureOrInitials({ account }: AccountProps) {
  const { accountId } = useCoreSDK();
  const avatarAddr = useUserSetting('avatarAddr');
  // The avatarAddr setting belongs to the account of the current SDK. For another account, its
  // picture would be the wrong one, so initials stand in.
  if (!avatarAddr || accountId !== account.accountId) return <Initials account={account} />;
  const { displayName, email } = account;
  return (
    <MailAvatar size={28} displayName={displayName} displayEmail={email} avatarAddr={avatarAddr} />
  );
}

/** The avatar at the end of the header, which opens the account panel. */
export function ProfileEntrance({ isAccountReady = false }: { isAccountReady?: boolean }) {
  const { t } = useTranslation();
  const { isMultiAccount, accounts, primaryAccountId, accountActions } = useAccountManagement();
  // If the primary id matches no account, the first one stands in; with an empty list nothing is
  // rendered.
  const account = accounts.find(({ accountId }) => accountId === primaryAccountId) ?? accounts[0];
  if (!account) return null;

  const singleAccountTips = isAccountReady ? (
    <AccountTips />
  ) : (
    <UnavailableAccountTips
      account={account}
      onQuit={() => accountActions.onLogoutAccount(account.accountId)}
    />
  );
  const content = isMultiAccount ? (
    <MultiAccountTipsConnected
      accounts={accounts}
      primaryAccountId={primaryAccountId}
      {...accountActions}
    />
  ) : (
    singleAccountTips
  );
  // Until the account is ready, the avatar is one that reads neither the SDK nor the user
  // settings.
  const Avatar = isAccountReady ? PictureOrInitials : Initials;
  return (
    <HeaderPanel label={t('shell.accounts')} content={content}>
      <HeaderIconButton
        size={36}
        title={account.displayName || account.email}
        aria-haspopup="dialog"
        icon={<Avatar account={account} />}
      />
    </HeaderPanel>
  );
}

/**
 * Needs only what its caller passes in, so it can render while the account's settings are still
 * out of reach.
 */
function UnavailableAccountTips({
  account,
  onQuit,
}: {
  account: DesktopAccountInfo;
  onQuit: () => void;
}) {
  return (
    <>
      <Profile>
        <AccountInitials account={account} size={56} />
        <strong>{account.displayName}</strong>
        <small>{account.email}</small>
      </Profile>
      <Quit onQuit={onQuit} />
    </>
  );
}
