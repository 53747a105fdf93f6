/*
 * Defines the login and mail tables whose log arrives as one whole list. Each table gives
 * useWholeList an SDK read and a function that picks its rows from the answer, then passes the
 * resulting log to LogTable with its columns. The time, subject and result columns are shared, and
 * each is typed by just the fields it reads.
 */
import type { EitherResult } from 'corvane-err-utils';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { type LogColumn, LogResult, LogTable } from './LogTable.tsx';

const time: LogColumn<{ displayTime: string }> = ['time', 176, (row) => row.displayTime];
const subject: LogColumn<{ subject: string }> = ['subject', undefined, (row) => row.subject];
/**
 * Only the exact status 'success' counts as success; any other value is shown as a failure, with
 * deliveryRes as the tooltip if it is set.
 */
const result: LogColumn<{ status: string; deliveryRes?: string }> = [
  'result',
  104,
  (row) => <LogResult isSuccess={row.status === 'success'} detail={row.deliveryRes} />,
];

/** A first-generation list comes whole, so there is only a failure to load again. */
function useWholeList<Lists, Row>(
  read: () => Promise<EitherResult<Lists>>,
  pick: (lists: Lists) => Row[],
) {
  const { data, isLoading, error, reload } = useAsyncResult(read);
  return {
    entries: data ? pick(data) : [],
    isLoading,
    error,
    // LogTable also calls this when the list is scrolled to its end. Without an error it does
    // nothing, so a complete list isn't read again.
    loadMore: () => error && reload(),
  };
}

export function HistoryLoginTable() {
  // The method is handed over without its object, so it must work without settingsSDK as its this
  // value.
  const log = useWholeList(
    useCoreSDK().settingsSDK.getHistoryLoginAsync,
    (lists) => lists.historyLoginDataList,
  );
  return (
    <LogTable
      log={log}
      columns={[
        time,
        ['client', 130, (row) => row.action],
        ['ip', 150, (row) => row.ip],
        ['location', undefined, (row) => row.city],
        result,
      ]}
    />
  );
}

export function MailInTable() {
  const log = useWholeList(
    useCoreSDK().settingsSDK.getMailInListAsync,
    (lists) => lists.mailInDataList,
  );
  return (
    <LogTable
      log={log}
      columns={[
        time,
        ['from', '20%', (row) => row.fromDisplayName || row.fromEmail],
        subject,
        ['folder', 110, (row) => row.folder],
        result,
      ]}
    />
  );
}

export function MailOutTable() {
  const log = useWholeList(
    useCoreSDK().settingsSDK.getMailOutListAsync,
    (lists) => lists.mailOutDataList,
  );
  return (
    <LogTable
      log={log}
      columns={[
        time,
        ['to', '26%', (row) => row.receiverDisplayEmails.join(listSeparator())],
        subject,
        result,
      ]}
    />
  );
}

export function MailDeleteTable() {
  const log = useWholeList(
    useCoreSDK().settingsSDK.getMailDeleteListAsync,
    (lists) => lists.mailDeleteDataList,
  );
  return (
    <LogTable
      log={log}
      columns={[
        time,
        ['from', '26%', (row) => row.senderDisplayName || row.senderEmail],
        subject,
        result,
      ]}
    />
  );
}
