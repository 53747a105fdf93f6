import { useUnescapedTFunction } from 'corvane-component';
import { GlobalErrCode } from 'corvane-err-utils';
import { ErrorMessage, ErrorResult } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MailListContainerProps } from '../list/MailListContainer.tsx';
import { isSortValue } from '../list/sortOptions.ts';
import { useListPreferences } from '../list/useListPreferences.ts';
import { NoMail } from '../reading/NoMail.tsx';
import type { MailDetailPath } from '../routes/index.ts';
import { PSTMailDetail, PSTMailListContainer } from './pstViews.ts';

function RouteError({ code }: { code: string }) {
  const t = useUnescapedTFunction(useTranslation().t);
  return (
    <div role="alert" style={{ padding: 16 }}>
      <ErrorMessage code={code} message={t('misctext.loadFailed')} t={t} />
    </div>
  );
}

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
  const t = useUnescapedTFunction(useTranslation().t);
  const { pstMailboxes, mailPageDensity } = useFeatureSet();
  const { hideAvatar } = useListPreferences().appearance;
  if (!accountId) {
    return <RouteError code={GlobalErrCode.PST_MAILBOX_MAILLIST_ROUTE_ACCOUNTID_NOT_FOUND} />;
  }
  const pstMailSDK = pstMailboxes?.imported.getPstMailSDK(accountId);
  if (!pstMailSDK) {
    const message = t('mail.navigation.load.pst.mailbox.failed', { mailbox: accountId });
    return <MissingMailbox message={message} />;
  }
  return (
    <PSTMailListContainer
      {...list}
      pstMailSDK={pstMailSDK}
      sortValue={isSortValue(sortValue) && sortValue.sortByValue === 'date' ? sortValue : undefined}
      emptyHint={t('mail.list.empty')}
      config={{ mailPageDensity, hideAvatar }}
      onOpenItem={(item) => onOpenItem({ ...item, accountId })}
    />
  );
}

export function PstDetailPane({ accountId, mailId }: { accountId?: string; mailId?: string }) {
  const t = useUnescapedTFunction(useTranslation().t);
  const { pstMailboxes } = useFeatureSet();
  if (!mailId) return <NoMail />;
  if (!accountId) {
    return <RouteError code={GlobalErrCode.PST_MAILBOX_DETAIL_ROUTE_ACCOUNTID_NOT_FOUND} />;
  }
  const pstMailSDK = pstMailboxes?.imported.getPstMailSDK(accountId);
  if (!pstMailSDK) return <MissingMailbox message={t('misctext.loadFailed')} />;
  return <PSTMailDetail {...{ pstMailSDK, accountId, mailId }} />;
}
