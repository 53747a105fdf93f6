/*
 * Connects the mail tab's list and detail columns to imported mailboxes. Both panes look up the
 * mailbox named in the route through useMailbox, then render nothing while the list loads, an
 * error if the route or mailbox is unusable, or a lazily loaded view. A separate effect component
 * moves the tab away when its mailbox is gone from the list.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { lazy, Suspense, useEffect } from 'react';
import { ErrorMessage, ErrorResult } from '#web/components/index.ts';
import { useFeatureSet, usePstMailboxList } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { TabStateUpdate } from '#web/service/tabs/index.ts';
import type { MailListContainerProps } from '../list/MailListContainer.tsx';
import { isSortValue } from '../list/sortOptions.ts';
import { NoMail } from '../reading/NoMail.tsx';
import { defaultMailTabState, type MailDetailPath, type MailTabState } from '../routes/index.ts';

/**
 * lazy expects a default export, so the named one is wrapped. The module is loaded when the
 * component first renders, and the Suspense around it has no fallback, so nothing shows until
 * then.
 */
const PSTMailListContainer = lazy(async () => ({
  default: (await import('../pst/PSTMailListContainer.tsx')).PSTMailListContainer,
}));
const PSTMailDetail = lazy(async () => ({
  default: (await import('../pst/PSTMailDetail.tsx')).PSTMailDetail,
}));

function RouteError({ code }: { code: string }) {
  const { t } = useTranslation();
  return (
    <div role="alert" style={{ padding: 16 }}>
      <ErrorMessage code={code} message={t('misctext.loadFailed')} t={t} />
    </div>
  );
}

/**
 * Unlike RouteError, this offers a reload, since the mailbox list may have changed. Without the
 * pstMailboxes feature, reload is undefined.
 */
function MissingMailbox({ message }: { message: string }) {
  const { pstMailboxes } = useFeatureSet();
  return (
    <ErrorResult
      errorCode={GlobalErrCode.PST_SDK_NOT_FOUND}
      errorMessage={message}
      reload={pstMailboxes?.imported.reload}
    />
  );
}

/** Undefined until the list of mailboxes has loaded. */
function useMailbox(accountId: string | undefined) {
  const imported = useFeatureSet().pstMailboxes?.imported;
  const list = usePstMailboxList();
  // A list that failed to load still gives an object, but with mailbox undefined. Callers can
  // therefore tell loading (no object) from a failure or an unknown id.
  return (
    list && {
      mailbox: list.isOk() ? list.value.find(({ id }) => id === accountId) : undefined,
      pstMailSDK: imported?.getPstMailSDK(accountId ?? ''),
    }
  );
}

/** Sends the tab to the inbox once the imported mailbox that it shows has been removed. */
export function LeaveRemovedMailboxEffect({
  accountId,
  replaceState,
}: {
  accountId: string | undefined;
  replaceState: (update: TabStateUpdate<MailTabState>) => void;
}) {
  const list = usePstMailboxList();
  // While the list loads this is undefined, and for a failed load it is false, so neither throws
  // the user out of the mailbox. A loaded list without the id, even an empty one, counts as
  // removal.
  const isRemoved = list?.isOk() && !list.value.some(({ id }) => id === accountId);

  useEffect(() => {
    if (isRemoved) replaceState(defaultMailTabState);
  }, [isRemoved, replaceState]);
  return null;
}

/** The list column for a folder of an imported mailbox. */
export function PstListPane({
  accountId,
  sortValue,
  onOpenItem,
  ...list
}: Omit<MailListContainerProps, 'title' | 'onOpenItem'> & {
  accountId: string | undefined;
  onOpenItem: (item: MailDetailPath) => void;
}) {
  const { t } = useTranslation();
  const found = useMailbox(accountId);
  if (!accountId) {
    return <RouteError code={GlobalErrCode.PST_MAILBOX_MAILLIST_ROUTE_ACCOUNTID_NOT_FOUND} />;
  }
  if (!found) return null;
  const { mailbox, pstMailSDK } = found;
  if (!mailbox || !pstMailSDK) {
    const message = t('mail.navigation.load.pst.mailbox.failed', { mailbox: accountId });
    return <MissingMailbox message={message} />;
  }
  // The key remounts the list when the mailbox or folder changes, so no state passes from one
  // folder to the next. Sorting by anything but date is dropped, and an opened item gets the
  // accountId that the detail pane needs.
  return (
    <Suspense>
      <PSTMailListContainer
        {...list}
        key={`${accountId} ${list.query.folderId}`}
        pstMailSDK={pstMailSDK}
        mailbox={mailbox}
        sortValue={
          isSortValue(sortValue) && sortValue.sortByValue === 'date' ? sortValue : undefined
        }
        onOpenItem={(item) => onOpenItem({ ...item, accountId })}
      />
    </Suspense>
  );
}

export function PstDetailPane({
  accountId,
  mailId,
  onClose,
}: {
  accountId?: string;
  mailId?: string;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  const found = useMailbox(accountId);
  // This check comes first: with no mail selected, the placeholder is right even if the account is
  // missing or still loading.
  if (!mailId) return <NoMail />;
  if (!accountId) {
    return <RouteError code={GlobalErrCode.PST_MAILBOX_DETAIL_ROUTE_ACCOUNTID_NOT_FOUND} />;
  }
  if (!found) return null;
  const { pstMailSDK } = found;
  if (!pstMailSDK) return <MissingMailbox message={t('misctext.loadFailed')} />;
  return (
    <Suspense>
      <PSTMailDetail
        pstMailSDK={pstMailSDK}
        accountId={accountId}
        mailId={mailId}
        onClose={onClose}
      />
    </Suspense>
  );
}
