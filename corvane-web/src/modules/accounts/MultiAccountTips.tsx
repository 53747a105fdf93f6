import {
  AddIcon,
  CopyLOutlinedIcon,
  CorVaneButton,
  Dropdown,
  IconButton,
  MoreIcon,
  textEllipsisCss,
} from 'corvane-component';
import { styled } from 'styled-components';
import { type DesktopAccountInfo, useCopyText } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AccountInitials } from './AccountInitials.tsx';
import {
  type AccountMenuActions,
  accountStatusKeys,
  buildAccountMenuItems,
} from './accountEntries.ts';

const List = styled.ul`
  width: 344px;
  max-height: 60vh;
  margin: 0;
  padding: 0;
  overflow-y: auto;
  list-style: none;
`;

const Item = styled.li`
  display: flex;
  align-items: center;
  padding: 8px 4px;

  > button {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

const Texts = styled.div`
  flex: 1;
  min-width: 0;
  margin: 0 8px 0 12px;
  font-size: ${({ theme }) => theme.fontSizeS};
`;

const NameLine = styled.div`
  display: flex;
  gap: 8px;
  align-items: center;

  strong {
    ${textEllipsisCss}
    font-size: ${({ theme }) => theme.fontSizeM};
    font-weight: 600;
  }
`;

const Email = styled.div`
  ${textEllipsisCss}
  color: ${({ theme }) => theme.colorTextTertiary};
`;

const Tag = styled.span<{ $isWarning?: boolean }>`
  flex: none;
  padding: 0 6px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme, $isWarning }) => ($isWarning ? theme.colorOrange1 : theme.colorTagActivePrimary)};
  background: ${({ theme, $isWarning }) => ($isWarning ? theme.colorOrange3 : theme.colorPrimary3)};
`;

const Footer = styled.div`
  margin-top: 4px;
  padding-top: 8px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

type ItemActions = AccountMenuActions & { onCopy: (email: string) => void };

type MultiAccountTipsProps = ItemActions & {
  accounts: readonly DesktopAccountInfo[];
  primaryAccountId: string | undefined;
  onAddAccount: () => void;
};

/** Lists all accounts with their actions, the primary one first. */
export function MultiAccountTips({
  accounts,
  primaryAccountId = accounts[0]?.accountId,
  onAddAccount,
  ...actions
}: MultiAccountTipsProps) {
  const { t } = useTranslation();
  const isPrimary = ({ accountId }: DesktopAccountInfo) => accountId === primaryAccountId;
  return (
    <>
      <List>
        {accounts
          .toSorted((one, other) => Number(isPrimary(other)) - Number(isPrimary(one)))
          .map((account) => (
            <AccountItem
              key={account.accountId}
              account={account}
              isPrimary={isPrimary(account)}
              {...actions}
            />
          ))}
      </List>
      <Footer>
        <CorVaneButton block type="text" icon={<AddIcon />} onClick={() => onAddAccount()}>
          {t('mail.account.add')}
        </CorVaneButton>
      </Footer>
    </>
  );
}

export function MultiAccountTipsConnected(props: Omit<MultiAccountTipsProps, 'onCopy'>) {
  const copy = useCopyText();
  return <MultiAccountTips {...props} onCopy={copy} />;
}

function AccountItem({
  account,
  isPrimary,
  onCopy,
  ...actions
}: ItemActions & { account: DesktopAccountInfo; isPrimary: boolean }) {
  const { t } = useTranslation();
  const { email, displayName, status } = account;
  return (
    <Item aria-label={email}>
      <AccountInitials account={account} size={36} />
      <Texts>
        <NameLine>
          <strong title={displayName}>{displayName || email}</strong>
          {isPrimary && <Tag>{t('mail.account.primary')}</Tag>}
          {status !== 'ready' && <Tag $isWarning>{t(accountStatusKeys[status])}</Tag>}
        </NameLine>
        <Email title={email}>{email}</Email>
      </Texts>
      <IconButton
        size={28}
        title={t('mail.account.copyAddress')}
        icon={<CopyLOutlinedIcon size={16} />}
        onClick={() => onCopy(email)}
      />
      <Dropdown
        trigger={['click']}
        placement="bottomRight"
        menu={buildAccountMenuItems({ account, t, isPrimary, ...actions })}
      >
        <IconButton size={28} title={t('misctext.more')} icon={<MoreIcon />} />
      </Dropdown>
    </Item>
  );
}
