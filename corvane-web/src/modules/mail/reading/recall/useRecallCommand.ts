import type { MailDetail, MailSendStatusSummary, RecallDetail } from 'corvane-core-sdk';
import {
  failed,
  useCoreSDK,
  useFeatureSet,
  useReportOutcome,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MenuAction } from '../../commands/index.ts';
import { getRecallDisabled } from './recallRules.ts';

/** Applies to sent mail, unless a recall is running or has left nothing to recall. */
export function useRecallCommand(
  { mailId, sendStatus, clientExtraInfo }: MailDetail,
  sendStatusData: MailSendStatusSummary | undefined,
  recallDetail: RecallDetail | undefined,
): MenuAction {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { confirm } = useUserAgent();
  const { showMailTracking } = useFeatureSet();
  const report = useReportOutcome();
  const title = t('recall.mail.action');
  if (sendStatus === undefined || recallDetail?.isRunning || recallDetail?.status === 'Success') {
    return { title };
  }

  async function doRecall() {
    const { isConfirmed } = await confirm({
      title: t('recall.mail.confirm.title'),
      content: t('recall.mail.confirm.content'),
      okText: title,
      isFinal: true,
    });
    if (!isConfirmed) return failed;
    return report(await mailSDK.recallMail({ mailId }), { failureKey: 'recall.mail.failed' });
  }

  const rule = getRecallDisabled({ clientExtraInfo, showMailTracking, sendStatusData, t });
  return rule.isRecallDisabled
    ? { title, disabledTooltip: rule.recallDisabledTooltip }
    : { title, action: doRecall };
}
