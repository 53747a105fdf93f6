import { AuditIcon, DriveIcon, EditLOutlinedIcon, FolderLOutlinedIcon } from 'corvane-component';
import type { INavItem } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { useAccountManagement, useApp, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { InAccount } from '../navigation/accounts/AccountSection.tsx';
import { hasNavItemNewMailDot } from '../navigation/navCounts.ts';
import { getMailNavIcon } from '../navigation/navIcons.ts';
import { useMailNotificationEnabled } from '../navigation/newMailDots.ts';
import type { MailNavRestoreCache } from '../navigation/tree/restoreCache.ts';
import {
  ImportedMailboxes,
  type ImportedMailboxesProps,
  useImportedMailboxes,
} from '../pst/ImportedMailboxes.tsx';
import type { MailNavData } from '../routes/index.ts';
import { MailFolderSelect } from '../shared/folderSelect/index.ts';
import { getNavTitle } from '../shared/navTitle.ts';
import { useIsMailAuditor } from '../shared/useIsMailAuditor.ts';
import { useNavigation } from '../shared/useNavigation.ts';
import { CollapsedAccount, NavigationPanel } from './CollapsedAccount.tsx';
import { CollapsedMailNavItem } from './CollapsedMailNavItem.tsx';

const iconSize = 18;
const { inbox, draft, sentitems, spam, deleted } = SystemFolderIds;
const fixedFolderIds = [inbox, draft, sentitems, spam, deleted];

const Rail = styled.nav`
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  align-items: center;
  gap: 2px;
  height: 100%;
  padding: 12px 0;
  overflow: hidden auto;
  scrollbar-width: none;

  hr {
    flex: none;
    width: 24px;
    margin: 6px 0;
    border: none;
    border-top: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  }
`;

const PstMark = styled.span`
  font-size: 10px;
  font-weight: 600;
`;

const ImportedPanel = styled(NavigationPanel)`
  > :first-child {
    margin-top: 0;
    padding-top: 0;
    border-top: none;
  }
`;

function ComposeEntry() {
  const { t } = useTranslation();
  const { startCompose } = useApp().mail;
  return (
    startCompose && (
      <CollapsedMailNavItem
        icon={<EditLOutlinedIcon size={iconSize} />}
        title={t('mail.frame.compose')}
        onClick={() => startCompose({})}
      />
    )
  );
}

/** The navigation as a narrow column of icons. */
export function CollapsedMailNavigation({
  onNavItemClick,
  onOpenFileTransferStation,
  onOpenMailAudit,
  selectedNavType,
  selectedNavId,
  selectedAccountId,
  restoreCache,
  selectedImported,
  collapseButton,
}: {
  onNavItemClick: (target: MailNavData) => void;
  onOpenFileTransferStation?: () => void;
  onOpenMailAudit?: () => void;
  selectedNavType: MailNavType;
  selectedNavId: string;
  /** Absent for the default account. */
  selectedAccountId: string | undefined;
  restoreCache: MailNavRestoreCache;
  selectedImported: ImportedMailboxesProps['selected'];
  collapseButton: ReactNode;
}) {
  const { t } = useTranslation();
  const { accountId: defaultAccountId, eventBus } = useCoreSDK();
  const { accounts } = useAccountManagement();
  const { navigationData } = useNavigation();
  const { favoriteItems, folders, foldersIdMap } = navigationData;
  const showsDots = useMailNotificationEnabled();
  const isMailAuditor = useIsMailAuditor();
  const hasImportedMailboxes = useImportedMailboxes().length > 0;
  const [isPickerOpen, setIsPickerOpen] = useState(false);
  const [isImportedOpen, setIsImportedOpen] = useState(false);

  const shownAccountId = selectedImported ? undefined : (selectedAccountId ?? defaultAccountId);
  const isSelected = ({ type, id }: MailNavData) =>
    shownAccountId === defaultAccountId && type === selectedNavType && id === selectedNavId;
  const getNavItemTitle = ({ type, id }: INavItem) =>
    getNavTitle({ navType: type, navId: id }, navigationData, t);

  function onItemClickWithClearFolderReddot({ type, id }: MailNavData) {
    onNavItemClick({ type, id });
    if (type !== MailNavType.Folder) return;
    eventBus.emit('MailNavigationUpdate', { clearedNewMailFolderIds: [id] });
  }

  function renderEntry(keyPrefix: string, item: INavItem) {
    const Icon = getMailNavIcon(item);
    const color = item.type === MailNavType.Tag ? item.color : undefined;
    return (
      <CollapsedMailNavItem
        key={`${keyPrefix}-${item.type}-${item.id}`}
        icon={Icon && <Icon size={iconSize} style={{ color }} />}
        title={getNavItemTitle(item)}
        selected={isSelected(item)}
        showRedDot={showsDots && hasNavItemNewMailDot(item)}
        onClick={() => onItemClickWithClearFolderReddot(item)}
      />
    );
  }

  const fixedFolders = fixedFolderIds.flatMap((id) => foldersIdMap[id] ?? []);
  const otherFolders = folders.filter(({ isSystem }) => !isSystem);
  const renderPicker = () => (
    <MailFolderSelect
      // A folder below a system folder is listed only under that folder.
      enableSystemFolder={otherFolders.some(({ parentId }) => foldersIdMap[parentId]?.isSystem)}
      enablePopFolder
      showUnreadMailCount
      showFolderIcon
      showNewMailRedDot={showsDots}
      selectedFolderId={otherFolders.find(isSelected)?.id}
      onSelect={(id) => {
        if (typeof id !== 'string') return;
        onItemClickWithClearFolderReddot({ type: MailNavType.Folder, id });
        setIsPickerOpen(false);
      }}
    />
  );
  const renderImported = () => (
    <ImportedPanel>
      <ImportedMailboxes
        selected={selectedImported}
        restoreCache={restoreCache}
        size="default"
        onNavItemClick={(target) => {
          onNavItemClick(target);
          setIsImportedOpen(false);
        }}
      />
    </ImportedPanel>
  );
  const otherAccounts = accounts.filter(({ accountId }) => accountId !== defaultAccountId);
  const functions = [
    [onOpenFileTransferStation, DriveIcon, t('mail.frame.fileTransfer')],
    [isMailAuditor && onOpenMailAudit, AuditIcon, t('shell.module.mailAudit')],
  ] as const;

  return (
    <Rail aria-label={t('mail.frame.navigation')}>
      {collapseButton}
      <hr />
      <InAccount accountId={shownAccountId ?? defaultAccountId} fallback={<ComposeEntry />}>
        <ComposeEntry />
      </InAccount>
      {favoriteItems.map((item) => renderEntry('fav', item))}
      <hr />
      {fixedFolders
        .filter(({ isFavorite }) => !isFavorite)
        .map((item) => renderEntry('fixed-folder', item))}
      <CollapsedMailNavItem
        icon={<FolderLOutlinedIcon size={iconSize} />}
        title={t('mail.frame.customFolders')}
        selected={otherFolders.some(isSelected)}
        showRedDot={showsDots && otherFolders.some(hasNavItemNewMailDot)}
        popoverContent={otherFolders.length > 0 ? renderPicker : undefined}
        popoverOpen={isPickerOpen}
        onPopoverOpenChange={setIsPickerOpen}
      />
      {functions.map(
        ([onClick, Icon, title]) =>
          onClick && (
            <CollapsedMailNavItem
              key={title}
              icon={<Icon size={iconSize} />}
              title={title}
              onClick={() => onClick()}
            />
          ),
      )}
      {(otherAccounts.length > 0 || hasImportedMailboxes) && <hr />}
      {otherAccounts.map((account) => (
        <CollapsedAccount
          key={account.accountId}
          account={account}
          selected={
            account.accountId === shownAccountId
              ? { type: selectedNavType, id: selectedNavId }
              : undefined
          }
          restoreCache={restoreCache}
          onNavItemClick={onNavItemClick}
        />
      ))}
      {hasImportedMailboxes && (
        <CollapsedMailNavItem
          icon={<PstMark>{t('pst.mailbox.badge')}</PstMark>}
          title={t('mail.frame.importedMailboxes')}
          selected={selectedImported !== undefined}
          popoverContent={renderImported}
          popoverOpen={isImportedOpen}
          onPopoverOpenChange={setIsImportedOpen}
        />
      )}
    </Rail>
  );
}
