/*
 * Builds the second-generation reports, which page through user activity records of the last 30
 * days. Each exported function picks the activities and a row mapping, and createReport joins them
 * to a UserReportListReactiveModel that asks for one page at a time. Records are flattened before
 * mapping, so the mappings need not deal with missing properties. The timestamp is added to each
 * row centrally.
 */
import type { UserActivity, UserReportRecord } from 'corvane-request-routes';
import type { SettingsDeps } from '../SettingsModel.ts';
import { UserReportListReactiveModel } from './UserReportListReactiveModel.ts';

const reportPeriodMs = 30 * 24 * 60 * 60 * 1000;

/**
 * A record with its optional nested properties lifted to the top level, where they are required.
 */
type FlatRecord = UserReportRecord & Required<NonNullable<UserReportRecord['properties']>>;

function createReport<Row>(
  { requestClient }: SettingsDeps,
  activities: readonly UserActivity[],
  toRow: (record: FlatRecord) => Row,
) {
  // The range is fixed once per report, not per page, so that offsets keep counting within the
  // same period while the user scrolls. A later view needs a new report to include newer records.
  const now = Date.now();
  const range = {
    startTime: new Date(now - reportPeriodMs).toISOString(),
    endTime: new Date(now).toISOString(),
  };
  return new UserReportListReactiveModel(async (page) => {
    const response = await requestClient.request('AccountGetUserReports', {
      ...range,
      ...page,
      activities,
    });
    return response.applyOnOk(({ records = [], hasMore }) => ({
      hasMore,
      entries: records.map((record) => {
        // Missing texts become empty strings, which lets the cleaning functions below call string
        // methods without checks.
        const { folderName = '', from = '', subject = '', to = '' } = record.properties ?? {};
        const row = toRow({ ...record, folderName, from, subject, to });
        // Spread first, so the parsed number in milliseconds wins over a timestamp that a mapping
        // might return.
        return { ...row, timestamp: Date.parse(record.timestamp) };
      }),
    }));
  });
}

/**
 * Turns \"Ann Lee\" into "AnnLee": escaped quotes are restored, then empty quote pairs and all
 * whitespace are removed.
 */
const toSenderDisplayInfo = (from: string) => from.replaceAll('\\"', '"').replace(/""|\s/g, '');

/**
 * Unescaping comes first, since \"\" becomes a removable empty pair only then. Line breaks written
 * out as \r\n or \n go too, so a\,\r\n b becomes a,b.
 */
const toReceiverDisplayInfo = (to: string) =>
  to.replace(/\\([",])/g, '$1').replace(/\\r\\n|\\n|""|\s/g, '');

export const getUserLoginReportListRM = (deps: SettingsDeps) =>
  createReport(deps, ['USER_LOGIN'], ({ ip, isSuccess }) => ({ ip, isSuccess }));

export const getMailReceivedReportListRM = (deps: SettingsDeps) =>
  createReport(deps, ['MAIL_RECEIVED'], ({ folderName, from, subject }) => ({
    folderName,
    subject,
    fromDisplayInfo: toSenderDisplayInfo(from),
  }));

export const getMailSentReportListRM = (deps: SettingsDeps) =>
  createReport(deps, ['MAIL_SENT'], ({ subject, isSuccess, to }) => ({
    subject,
    isSuccess,
    receiverDisplayInfo: toReceiverDisplayInfo(to),
  }));

export const getMailDeletedReportListRM = (deps: SettingsDeps) =>
  createReport(deps, ['MAIL_DELETED'], ({ subject, isSuccess, from }) => ({
    subject,
    isSuccess,
    senderDisplayInfo: toSenderDisplayInfo(from),
  }));

/**
 * Passes the sender and recipients on as received, without the cleaning that the single-activity
 * reports apply.
 */
export const getMailTransactionLogRm = (
  deps: SettingsDeps,
  {
    types = ['MAIL_RECEIVED', 'MAIL_SENT', 'QUARANTINE_MAIL_RECEIVED'],
  }: { types?: readonly UserActivity[] } = {},
) =>
  createReport(
    deps,
    types,
    ({ activity, folderName, from, subject, isSuccess, to, errorMessage }) => ({
      type: activity,
      recipients: to,
      folderName,
      from,
      subject,
      isSuccess,
      errorMessage,
    }),
  );

export const getOperationLogRm = (
  deps: SettingsDeps,
  { activities }: { activities: readonly UserActivity[] },
) =>
  createReport(deps, activities, ({ activity, summary = '', isSuccess }) => ({
    type: activity,
    content: summary,
    isSuccess,
  }));
