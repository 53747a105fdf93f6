import type { MailAuditOperationType } from 'corvane-core-sdk';
import { designSpecConfirmProps } from '#web/components/index.ts';
import { useCoreSDK, useGlobalModal, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Approving, rejecting and deleting. None can be undone, so each asks first. */
export function useMailAuditOperations() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const modal = useGlobalModal();
  const showError = useShowError();

  async function run(operationType: MailAuditOperationType, mailIds: readonly string[]) {
    const result = await mailSDK.operateMailAuditItems({ mailIds, operationType });
    if (result.isOk()) {
      return void message.success(t(`mail.audit.${operationType}.done`, { count: mailIds.length }));
    }
    showError(result.value, 'mail.audit.result.failed');
  }

  return (operationType: MailAuditOperationType, mailIds: readonly string[]) =>
    void modal.confirm({
      ...designSpecConfirmProps,
      title: t(`mail.audit.${operationType}.confirm`, { count: mailIds.length }),
      content: t(`mail.audit.${operationType}.effect`),
      okText: t(
        operationType === 'delete' ? 'misctext.delete' : `mail.audit.operation.${operationType}`,
      ),
      okButtonProps: { danger: operationType !== 'approve' },
      onOk: () => run(operationType, mailIds),
    });
}
