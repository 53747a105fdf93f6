/*
 * Renders the mail navigation column: a fixed top row with the compose actions, then a scrolling
 * list of account trees followed by imported mailboxes. The selection comes in through props and
 * is handed only to the tree it belongs to, while clicks go back up through onNavItemClick, so the
 * parent owns the selection. The account trees and imported mailboxes share one restore cache and
 * one open-panel object, which the parent can also close through the ref.
 */
import { EditLOutlinedIcon, IconButton, SheetLOutlinedIcon } from 'corvane-component';
import type { MailNavType } from 'corvane-interface';
import { memo, type ReactNode, type Ref, useImperativeHandle, useState } from 'react';
import { styled } from 'styled-components';
import { NavigationPrimaryButton } from '#web/components/index.ts';
import { useAccountManagement, useApp, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useFocusContext } from '#web/service/keyboardShortcuts/index.ts';
import { ImportedMailboxes } from '../pst/ImportedMailboxes.tsx';
import type { MailNavData } from '../routes/index.ts';
import { AccountMailNavigationAdapter } from './accounts/AccountMailNavigationAdapter.tsx';
import { AccountSection, InAccount } from './accounts/AccountSection.tsx';
import { createOpenPanel, OpenPanelContext } from './openPanelContext.ts';
import { type MailNavRestoreCache, useMailNavRestoreCache } from './tree/restoreCache.ts';

/**
 * The zero minimum height lets the column shrink below its content, so the list inside scrolls
 * instead of stretching the page.
 */
const Column = styled.nav`
  display: flex;
  flex: 1;
  flex-direction: column;
  height: 100%;
  min-width: 0;
  min-height: 0;
`;

/**
 * Does not shrink or scroll with the list. The tripled ampersand raises specificity so that these
 * button paddings win over the antd styles.
 */
const Top = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
  padding: 12px 12px 8px;

  /* Longer words, such as the French ones, need all the room there is. */
  &&& > .ant-btn {
    flex: 1;
    margin-inline-end: 4px;
    padding-inline: 4px;
  }
`;

// The gutter is always reserved, so that counts don't shift when the scroll bar appears.
const Scroller = styled.div`
  flex: 1;
  min-height: 0;
  padding: 0 0 12px 8px;
  overflow: hidden auto;
  scrollbar-gutter: stable;
`;

export interface MailSidebarProps {
  ref?: Ref<{ closeAutoComplete: () => void }>;
  selectedNavType: MailNavType;
  /**
   * A folder id within the imported mailbox when selectedMailboxType is set.
   */
  selectedNavId: string;
  /** Absent for the default account; for an imported mailbox, its id. */
  selectedAccountId?: string;
  /**
   * When set, the selection lies in an imported mailbox and no account tree is highlighted.
   */
  selectedMailboxType?: MailNavData['mailboxType'];
  /** Without an `accountId`, the target belongs to the default account. */
  onNavItemClick: (target: MailNavData) => void;
  /** Belongs beside the compose button. */
  collapseButton?: ReactNode;
  /** Lets the expansion outlive the sidebar, which is unmounted while the column is collapsed. */
  restoreCache?: MailNavRestoreCache;
}

/**
 * Takes no props, so memo skips parent renders and only its own hooks update it.
 */
const ComposeButton = memo(function ComposeButton() {
  const { t } = useTranslation();
  const { startCompose, startMailMerge } = useApp().mail;
  // Without startCompose the mail merge button is hidden too, even if startMailMerge exists.
  if (!startCompose) return null;
  return (
    <>
      <NavigationPrimaryButton
        icon={<EditLOutlinedIcon size={16} />}
        onClick={() => startCompose({})}
      >
        {t('shell.module.compose')}
      </NavigationPrimaryButton>
      {startMailMerge && (
        <IconButton
          size={24}
          title={t('compose.mail.merge')}
          icon={<SheetLOutlinedIcon size={16} />}
          onClick={startMailMerge}
        />
      )}
    </>
  );
});

/** The mail tab's expanded navigation column. It renders in the default account's contexts. */
export function MailSidebar(props: MailSidebarProps) {
  const { selectedNavType, selectedNavId, selectedMailboxType, onNavItemClick } = props;
  const { t } = useTranslation();
  const defaultAccountId = useCoreSDK().accountId;
  const { accounts } = useAccountManagement();
  const size = useFeatureSet().mailPageDensity === 'COMPACT' ? 'small' : 'default';
  const focusHandlers = useFocusContext('mailNavigationFocus');
  // Called even when the parent passes a cache, because hooks must run on every render.
  const ownRestoreCache = useMailNavRestoreCache();
  // The factory is passed uncalled, so React runs it once on mount and the context value keeps its
  // identity across renders.
  const [openPanel] = useState(createOpenPanel);
  useImperativeHandle(props.ref, () => ({
    // A panel that holds text stays open; otherwise clearing the id closes it.
    closeAutoComplete: () => openPanel.hasText.getValue() || openPanel.id.setValue(undefined),
  }));

  // Undefined for an imported mailbox, so no tree matches and the compose button falls back to the
  // default account.
  const shownAccountId = selectedMailboxType
    ? undefined
    : (props.selectedAccountId ?? defaultAccountId);
  // With default account A and B selected, only B's tree gets the selection. A click in B reports
  // accountId B, while one in A reports none. In the single-tree case accountId is undefined,
  // which counts as the default when matching.
  const renderNavigation = (accountId: string | undefined, label?: string) => (
    <AccountMailNavigationAdapter
      {...((accountId ?? defaultAccountId) === shownAccountId && {
        selectedNavType,
        selectedNavId,
      })}
      accountId={accountId}
      label={label}
      size={size}
      restoreCache={props.restoreCache ?? ownRestoreCache}
      onNavItemClick={({ type, id }) =>
        onNavItemClick({ type, id, ...(accountId !== defaultAccountId && { accountId }) })
      }
    />
  );
  // Used to sort the default account first: B, A, C becomes A, B, C when A is the default, as the
  // stable sort keeps the others in order.
  const isDefault = ({ accountId }: { accountId: string }) => accountId === defaultAccountId;
  // The only account can expire, too, and stays here while something is written.
  const hasSections = accounts.length > 1 || accounts[0]?.status === 'reauth_required';

  return (
    <Column aria-label={t('mail.nav.sidebar')} {...focusHandlers}>
      <Top>
        <InAccount accountId={shownAccountId ?? defaultAccountId} fallback={<ComposeButton />}>
          <ComposeButton />
        </InAccount>
        {props.collapseButton}
      </Top>
      <OpenPanelContext value={openPanel}>
        <Scroller>
          {hasSections
            ? accounts
                .toSorted((a, b) => Number(isDefault(b)) - Number(isDefault(a)))
                .map((account) => (
                  <AccountSection key={account.accountId} account={account}>
                    {renderNavigation(account.accountId, account.email)}
                  </AccountSection>
                ))
            : renderNavigation(undefined)}
          <ImportedMailboxes
            size={size}
            restoreCache={props.restoreCache ?? ownRestoreCache}
            selected={
              selectedMailboxType && { mailboxId: props.selectedAccountId, folderId: selectedNavId }
            }
            onNavItemClick={onNavItemClick}
          />
        </Scroller>
      </OpenPanelContext>
    </Column>
  );
}
