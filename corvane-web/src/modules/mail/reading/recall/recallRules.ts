import {
  type ClientExtraInfo,
  type MailDetail,
  type MailSendStatusSummary,
  parseServiceMailTrackingConfig,
  type RecallDetail,
} from 'corvane-core-sdk';
import { CorvaneMailSendStatus } from 'corvane-interface';
import { emailKey } from 'corvane-spec';
import type { ParseKeys } from 'i18next';

type Translate = (key: ParseKeys) => string;

export interface RecallRow {
  name: string;
  email: string;
  avatar: string;
}

export interface RecallRows {
  successRows: RecallRow[];
  failedRows: (RecallRow & { reasonText: string })[];
  /** Recipients whose outcome isn't known yet. */
  runningRows: RecallRow[];
}

export const isMailTrackingOn = (clientExtraInfo: ClientExtraInfo | undefined) =>
  parseServiceMailTrackingConfig(clientExtraInfo)?.mailTrackingEnableValue === '1';

/** Disables recalling when tracking shows that it would be pointless. */
export function getRecallDisabled({
  clientExtraInfo,
  showMailTracking,
  sendStatusData: sent,
  t,
}: {
  clientExtraInfo?: ClientExtraInfo;
  showMailTracking?: boolean;
  sendStatusData?: Pick<MailSendStatusSummary, 'status' | 'read' | 'total'>;
  t: Translate;
}): { isRecallDisabled: boolean; recallDisabledTooltip?: string } {
  const disable = (key: ParseKeys) => ({ isRecallDisabled: true, recallDisabledTooltip: t(key) });
  if (showMailTracking && sent && isMailTrackingOn(clientExtraInfo)) {
    if (sent.status === 'failed') return disable('mail.tracking.recall.failed.tooltip');
    if (sent.status === 'success' && sent.read === sent.total) {
      return disable('mail.tracking.recall.read.tooltip');
    }
  }
  return { isRecallDisabled: false };
}

function getFailedReason(reasonStatus: number | undefined): ParseKeys {
  switch (reasonStatus) {
    case CorvaneMailSendStatus.HasRead:
      return 'recall.mail.reason.read';
    case CorvaneMailSendStatus.DeliveriedOutside:
      return 'recall.mail.reason.outside';
    case CorvaneMailSendStatus.Rejected:
    case CorvaneMailSendStatus.MailGroupRejected:
      return 'recall.mail.reason.undelivered';
    default:
      return 'recall.mail.reason.unknown';
  }
}

/** A recipient counts as recalled only once the recall has finished with some success. */
export function getRecallResultRows(
  { to = [], cc = [], bcc = [] }: Pick<MailDetail, 'to' | 'cc' | 'bcc'>,
  recallDetail: RecallDetail | undefined,
  t: Translate,
): RecallRows {
  if (!recallDetail) return { successRows: [], failedRows: [], runningRows: [] };
  const { isRunning, status, failedItem } = recallDetail;
  const failedRows = failedItem.map(
    ({ displayName: name, email, avatarAddr = '', reasonStatus }) => ({
      name,
      email,
      avatar: avatarAddr,
      reasonText: t(getFailedReason(reasonStatus)),
    }),
  );

  const listed = new Set(failedRows.map(({ email }) => emailKey(email)));
  const others = [...to, ...cc, ...bcc].flatMap(({ displayName: name, email, avatarAddr = '' }) => {
    if (!email || listed.has(emailKey(email))) return [];
    listed.add(emailKey(email));
    return { name, email, avatar: avatarAddr };
  });
  const hasSucceeded = !isRunning && (status === 'Success' || status === 'PartialSuccess');
  return {
    failedRows,
    successRows: hasSucceeded ? others : [],
    runningRows: isRunning ? others : [],
  };
}
