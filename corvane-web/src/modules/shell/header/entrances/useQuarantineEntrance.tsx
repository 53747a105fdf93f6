/*
 * Lets the user open the quarantine of their own mailbox or of one they manage, from a header menu
 * that shows how many mails each holds. The account list comes from a reactive model of the SDK,
 * is grouped into menu items, and is fetched again when the entrance is used. The menu shows
 * accounts if there are any, and otherwise a loading or failure entry.
 */
import type { MenuProps } from 'antd';
import { EmailGuardIcon, textEllipsisCss, useReactiveValue } from 'corvane-component';
import type { QuarantineAccount } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { SpinLoading } from '#web/components/index.ts';
import { useApp, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type FunctionalItem, RedBadge } from '../HeaderFunctionalItem.tsx';

const entranceKey = 'quarantineEntrance';

const AccountLabel = styled.span`
  display: flex;
  gap: 12px;
  align-items: center;
  justify-content: space-between;
  max-width: 320px;

  > :first-child {
    ${textEllipsisCss}
  }
`;

/**
 * With skip, no model is requested and the result is undefined, yet the same hooks run on each
 * render. The result is also undefined while the model has no value.
 */
export function useQuarantineAccounts({ skip = false } = {}) {
  const { noticeSDK } = useCoreSDK();
  const model = skip ? undefined : noticeSDK.getQuarantineAccountsRM();
  const { value } = useReactiveValue(model);
  return model && value && { value, reload: () => void model.reload() };
}

export function useQuarantineMenuItems({
  allAccounts,
  onClick,
}: {
  allAccounts: readonly QuarantineAccount[];
  onClick: (email: string) => void;
}): NonNullable<MenuProps['items']> {
  const { t } = useTranslation();
  const groups = [
    { key: 'myAccount', label: t('quarantine.account.me'), authorized: false },
    { key: 'authorizedAccounts', label: t('quarantine.account.authorizations'), authorized: true },
  ];
  // Splits the accounts by their authorized flag, the user's own first. The flag is taken out of
  // the group so that it doesn't end up in the menu item.
  return groups.flatMap(({ authorized, ...group }) => {
    const children = allAccounts
      .filter((account) => account.authorized === authorized)
      .map(({ email, mailNumber = 0 }) => ({
        key: email,
        onClick: () => onClick(email),
        label: (
          <AccountLabel>
            <span title={email}>{email}</span>
            {mailNumber > 0 && <RedBadge>{mailNumber}</RedBadge>}
          </AccountLabel>
        ),
      }));
    // A group without accounts yields [], which flatMap drops, so no heading stands alone.
    return children.length > 0 ? { ...group, type: 'group' as const, children } : [];
  });
}

export function useQuarantineEntrance(): FunctionalItem | undefined {
  const { t } = useTranslation();
  const { enableUserQuarantineEntrance } = useFeatureSet();
  const openQuarantine = useApp().quarantine?.openQuarantine;
  const quarantine = useQuarantineAccounts({ skip: !enableUserQuarantineEntrance });
  const allAccounts = quarantine?.value.accounts ?? [];
  const items = useQuarantineMenuItems({
    allAccounts,
    onClick: (email) => openQuarantine?.(email),
  });
  // The accounts' hooks have already run by now, which is why skip, not this return, keeps a
  // disabled feature from asking for them.
  if (!enableUserQuarantineEntrance || !openQuarantine) return undefined;

  function getMenu() {
    // They stay while they are fetched again: the one that has the focus would lose it.
    if (items.length > 0) return items;
    // Reached only with an empty list. Loading is tested before the error, so a retry shows the
    // spinner rather than the last failure.
    if (!quarantine || quarantine.value.isLoading) {
      return [{ key: 'loading', label: <SpinLoading size="small" /> }];
    }
    // Loaded without an error and without accounts: the menu is empty.
    if (!quarantine.value.error) return items;
    return [{ key: 'failed', label: t('misctext.loadFailed'), disabled: true }];
  }

  return {
    key: entranceKey,
    icon: <EmailGuardIcon size={16} />,
    title: t('quarantine.entrance.name'),
    showRedDot: allAccounts.some(({ mailNumber = 0 }) => mailNumber > 0),
    menu: getMenu(),
    onClick: quarantine?.reload,
    // Reloads only when this menu is among the open ones; closing it, or opening another, fetches
    // nothing.
    onMenuOpenChange: (openKeys) => openKeys.includes(entranceKey) && quarantine?.reload(),
  };
}
