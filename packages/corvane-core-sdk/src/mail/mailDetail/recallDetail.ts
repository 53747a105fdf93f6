import { AsyncTaskStatus, MailRecallStatus } from 'corvane-interface';
import type { ServerTask } from 'corvane-request-routes';
import { zTypeGuard } from 'corvane-utils';
import * as z from 'zod/mini';
import { isServerTaskFinished } from '../../serverTask/pollingServerTask.ts';

export type LocalRecallStatus = 'Success' | 'Failed' | 'PartialSuccess';

export interface RecallDetail {
  isRunning: boolean;
  /** Absent while the recall runs, or when its outcome is unknown. */
  status?: LocalRecallStatus;
  /** `reasonStatus` is the recipient's `CorvaneMailSendStatus`. */
  failedItem: { displayName: string; email: string; avatarAddr?: string; reasonStatus?: number }[];
}

export const MailRecallStatusToLocalStatusMap: Readonly<
  Record<MailRecallStatus, LocalRecallStatus | undefined>
> = {
  [MailRecallStatus.SUCCESS]: 'Success',
  [MailRecallStatus.FAIL]: 'Failed',
  [MailRecallStatus.PARTIAL]: 'PartialSuccess',
  [MailRecallStatus.UNKNOWN]: undefined,
  [MailRecallStatus.NONE]: undefined,
};

const mailRecallFailedEmailItemSchema = z.array(z.tuple([z.string(), z.number()]));
const isValidMailRecallFailedEmailListItem = zTypeGuard(mailRecallFailedEmailItemSchema);

export function toRecallDetail(task: ServerTask): RecallDetail {
  const {
    recallStatus = MailRecallStatus.NONE,
    failedRcpList = [],
    failedEmailList = [],
  } = task.extend ?? {};
  const reasons = new Map(
    isValidMailRecallFailedEmailListItem(failedEmailList) ? failedEmailList : [],
  );
  return {
    isRunning: !isServerTaskFinished(task),
    status:
      task.status === AsyncTaskStatus.Failed
        ? 'Failed'
        : MailRecallStatusToLocalStatusMap[recallStatus],
    failedItem: failedRcpList.map(({ displayName, email, avatarAddr }) => ({
      displayName,
      email,
      avatarAddr,
      reasonStatus: reasons.get(email),
    })),
  };
}
