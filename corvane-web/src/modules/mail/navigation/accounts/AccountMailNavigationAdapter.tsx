/*
 * Wraps MailNavigationNext so that what the user does in it applies to one account. A clicked
 * target gets this accountId last, so it replaces one that the target already carries. The tabs
 * for file transfer and mail audit receive the same account, and the expansion slot is bound to it
 * within the cache that the caller passes in. The audit handler exists just for auditors and is
 * undefined for others.
 */
import { useApp } from '#web/hooks/index.ts';
import { openStandaloneFileTransferStationTab } from '#web/modules/drive/index.ts';
import type { MailNavData } from '../../routes/index.ts';
import { openMailAuditTab } from '../../routes/mailAuditTabConfig.ts';
import { useIsMailAuditor } from '../../shared/useIsMailAuditor.ts';
import { MailNavigationNext, type MailNavigationProps } from '../MailNavigationNext.tsx';
import { bindExpansionSlot, type MailNavRestoreCache } from '../tree/restoreCache.ts';

export interface AccountMailNavigationAdapterProps
  extends Pick<MailNavigationProps, 'selectedNavType' | 'selectedNavId' | 'size' | 'label'> {
  accountId?: string;
  onNavItemClick: (target: MailNavData) => void;
  restoreCache: MailNavRestoreCache;
}

/** Binds the navigation to one account: its targets, its tabs and its expansion. */
export function AccountMailNavigationAdapter({
  accountId,
  onNavItemClick,
  restoreCache,
  ...others
}: AccountMailNavigationAdapterProps) {
  const { openSearch } = useApp().mail;
  const isMailAuditor = useIsMailAuditor();
  // With no accountId, or an empty one, the tabs are opened with undefined instead of an object
  // that lacks an id.
  const account = accountId ? { accountId } : undefined;
  const searchAttachments = () =>
    openSearch({
      searchType: 'attachment',
      mailListQueryParams: { keywordParams: { keyword: '' } },
    });
  return (
    <MailNavigationNext
      {...others}
      expansionSlot={bindExpansionSlot(restoreCache, accountId)}
      onNavItemClick={(target) => onNavItemClick({ ...target, accountId })}
      onSearchAttachments={searchAttachments}
      onOpenFileTransferStation={() => openStandaloneFileTransferStationTab(account)}
      onOpenMailAudit={isMailAuditor ? () => openMailAuditTab(account) : undefined}
    />
  );
}
