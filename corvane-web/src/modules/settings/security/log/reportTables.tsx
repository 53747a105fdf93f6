/*
 * Defines the log tables fed by report models, which load more rows as the user scrolls. Each
 * table gets its log from useReport, or from useOperationLog for operations, and passes it to
 * LogTable with its columns. Subject and result are shared constants, while the time column has to
 * come from a hook because its formatter does.
 */
import type { UserActivity } from 'corvane-request-routes';
import { useCoreSDK, useFormatTime } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type LogColumn, LogResult, LogTable } from './LogTable.tsx';
import { useIpLocation, useOperationLog, useReport } from './logHooks.ts';

/**
 * Declared outside the component to keep one identity; an array built during render would make
 * useOperationLog start a new report each time.
 */
const operationActivities: UserActivity[] = [
  'SECURITY_CHANGED',
  'SETTINGS_CHANGED',
  'RULE_CHANGED',
  'DELEGATION_CHANGED',
];

const subject: LogColumn<{ subject: string }> = ['subject', undefined, (row) => row.subject];

const result: LogColumn<{ isSuccess: boolean; errorMessage?: string }> = [
  'result',
  104,
  (row) => <LogResult isSuccess={row.isSuccess} detail={row.errorMessage} />,
];

function useTimeColumn(): LogColumn<{ timestamp: number }> {
  const { formatLogTime } = useFormatTime();
  return ['time', 176, ({ timestamp }) => formatLogTime(timestamp)];
}

/**
 * This is a component because a column's render function can't call hooks, and each row needs its
 * own lookup. While there is no location, the cell stays empty.
 */
function IpLocation({ ip }: { ip: string }) {
  return useIpLocation({ ip }).location;
}

export function UserLoginReportTable() {
  const log = useReport(useCoreSDK().settingsSDK.getUserLoginReportListRM);
  const time = useTimeColumn();
  return (
    <LogTable
      log={log}
      columns={[
        time,
        ['ip', '22%', ({ ip }) => ip],
        ['location', undefined, ({ ip }) => <IpLocation ip={ip} />],
        result,
      ]}
    />
  );
}

export function MailReceivedReportTable() {
  const log = useReport(useCoreSDK().settingsSDK.getMailReceivedReportListRM);
  const time = useTimeColumn();
  return (
    <LogTable
      log={log}
      columns={[
        time,
        ['from', '26%', (row) => row.fromDisplayInfo],
        subject,
        ['folder', 120, (row) => row.folderName],
      ]}
    />
  );
}

export function MailSentReportTable() {
  const log = useReport(useCoreSDK().settingsSDK.getMailSentReportListRM);
  const time = useTimeColumn();
  return (
    <LogTable
      log={log}
      columns={[time, ['to', '26%', (row) => row.receiverDisplayInfo], subject, result]}
    />
  );
}

export function MailDeletedReportTable() {
  const log = useReport(useCoreSDK().settingsSDK.getMailDeletedReportListRM);
  const time = useTimeColumn();
  return (
    <LogTable
      log={log}
      columns={[time, ['from', '26%', (row) => row.senderDisplayInfo], subject, result]}
    />
  );
}

/** The service escapes the quotes, commas and line breaks of its address lists. */
const unescapeAddresses = (addresses: string) =>
  addresses.replace(/\\?"|(?:\\r)?\\n/g, '').replace(/\\,\s*/g, ', ');

/**
 * The correspondent is the other side of the mail: the recipients for MAIL_SENT, the sender for
 * any other type. Both pass through unescapeAddresses, which drops quotes and escaped line breaks
 * before it turns escaped commas into plain ones, so \"A\"\,\"B\" becomes A, B.
 */
export function MailTransactionLogTable() {
  const { t } = useTranslation();
  const log = useReport(useCoreSDK().settingsSDK.getMailTransactionLogRm);
  const time = useTimeColumn();
  return (
    <LogTable
      log={log}
      columns={[
        time,
        ['type', 100, ({ type }) => t(`setting.log.activity.${type}`)],
        [
          'correspondent',
          '20%',
          ({ type, from, recipients }) =>
            unescapeAddresses(type === 'MAIL_SENT' ? recipients : from),
        ],
        subject,
        result,
      ]}
    />
  );
}

/**
 * Builds its own time and result columns because the shared ones have fixed pixel widths. The
 * result gets no detail here, so its tooltip just repeats the label.
 */
export function OperationLogTable() {
  const { t } = useTranslation();
  const { formatLogTime } = useFormatTime();
  const log = useOperationLog(operationActivities);
  return (
    <LogTable
      log={log}
      columns={[
        ['type', '15%', ({ type }) => t(`setting.log.activity.${type}`)],
        ['content', undefined, ({ content }) => content],
        ['time', '25%', ({ timestamp }) => formatLogTime(timestamp)],
        ['result', '15%', ({ isSuccess }) => <LogResult isSuccess={isSuccess} />],
      ]}
    />
  );
}
