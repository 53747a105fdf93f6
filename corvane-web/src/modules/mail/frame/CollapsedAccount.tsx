import { useState } from 'react';
import { styled } from 'styled-components';
import { type DesktopAccountInfo, useAccountManagement, useFeatureSet } from '#web/hooks/index.ts';
import { AbnormalAccountRow, AccountInitials } from '#web/modules/accounts/index.ts';
import { AccountMailNavigationAdapter } from '../navigation/accounts/AccountMailNavigationAdapter.tsx';
import { InAccount } from '../navigation/accounts/AccountSection.tsx';
import { useAccountRowCount } from '../navigation/accounts/useAccountRowCount.ts';
import type { MailNavRestoreCache } from '../navigation/tree/restoreCache.ts';
import type { MailNavData } from '../routes/index.ts';
import { CollapsedMailNavItem } from './CollapsedMailNavItem.tsx';

export const NavigationPanel = styled.div`
  box-sizing: border-box;
  width: 264px;
  max-height: min(480px, 70vh);
  padding: 8px;
  overflow-y: auto;
`;

/** An account besides the default one: its initials, which open its navigation. */
export function CollapsedAccount({
  account,
  selected,
  restoreCache,
  onNavItemClick,
}: {
  account: DesktopAccountInfo;
  /** Absent while another mailbox is shown. */
  selected?: Pick<MailNavData, 'type' | 'id'>;
  restoreCache: MailNavRestoreCache;
  onNavItemClick: (target: MailNavData) => void;
}) {
  const { accountId, email, status } = account;
  const { onRetryAccount, onReverifyAccount } = useAccountManagement().accountActions;
  const { hasNewMail } = useAccountRowCount(accountId);
  const { disableNewMailNotification } = useFeatureSet();
  const [isOpen, setIsOpen] = useState(false);

  const renderNavigation = () => (
    <NavigationPanel>
      {status === 'ready' ? (
        <InAccount accountId={accountId}>
          <AccountMailNavigationAdapter
            accountId={accountId}
            label={email}
            selectedNavType={selected?.type}
            selectedNavId={selected?.id}
            restoreCache={restoreCache}
            onNavItemClick={(target) => {
              onNavItemClick(target);
              setIsOpen(false);
            }}
          />
        </InAccount>
      ) : (
        <AbnormalAccountRow
          compact
          accountId={accountId}
          email={email}
          reason={status}
          onAction={status === 'offline' ? onRetryAccount : onReverifyAccount}
        />
      )}
    </NavigationPanel>
  );
  return (
    <CollapsedMailNavItem
      icon={<AccountInitials account={account} size={22} />}
      title={email}
      selected={selected !== undefined}
      showRedDot={hasNewMail && !disableNewMailNotification}
      popoverContent={renderNavigation}
      popoverOpen={isOpen}
      onPopoverOpenChange={setIsOpen}
    />
  );
}
