import type { MailAuditInfo, MailAuditOperationType } from 'corvane-core-sdk';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

type AuditedMail = Pick<MailAuditInfo, 'mailId' | 'subject'>;

/** Approving, rejecting and deleting. None can be undone, so each asks first. */
export function useMailAuditOperations() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { message, confirm } = useUserAgent();
  const showError = useShowError();

  async function run(operationType: MailAuditOperationType, mailIds: readonly string[]) {
    const result = await mailSDK.operateMailAuditItems({ mailIds, operationType });
    if (result.isOk()) {
      return void message.success(t(`mail.audit.${operationType}.done`, { count: mailIds.length }));
    }
    showError(result.value, 'mail.audit.result.failed');
  }

  return async (operationType: MailAuditOperationType, mails: readonly AuditedMail[]) => {
    const [mail, ...others] = mails;
    const isOne = mail !== undefined && others.length === 0;
    const { isConfirmed } = await confirm({
      title: isOne
        ? t(`mail.audit.${operationType}.confirm.named`, {
            subject: mail.subject || t('misctext.subject.none'),
          })
        : t(`mail.audit.${operationType}.confirm`, { count: mails.length }),
      content: t(`mail.audit.${operationType}.effect`),
      okText: t(
        operationType === 'delete' ? 'misctext.delete' : `mail.audit.operation.${operationType}`,
      ),
      isDestructive: operationType !== 'approve',
      isFinal: true,
    });
    if (isConfirmed) {
      await run(
        operationType,
        mails.map(({ mailId }) => mailId),
      );
    }
  };
}
