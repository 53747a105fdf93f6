import { GlobalErrCode } from 'corvane-err-utils';
import { succeeded, useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type BodyLinkAction, useFailAction } from './bodyLinkAction.ts';

export function useMailAuditBodyAction(): Record<'pass' | 'reject', BodyLinkAction> {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const fail = useFailAction();

  const createAction = (operationType: 'approve' | 'reject'): BodyLinkAction => ({
    async action({ node }) {
      const mailId = node.getAttribute('_mailId');
      if (!mailId) return fail(GlobalErrCode.MAIL_AUDIT_PARAMS_INVALID, 'mail.audit.result.failed');
      const result = await mailSDK.operateMailAuditItems({ mailIds: [mailId], operationType });
      if (result.isErr()) return fail(result.value, 'mail.audit.result.failed');
      message.success(t(`mail.audit.result.${operationType}`));
      return succeeded;
    },
  });
  return { pass: createAction('approve'), reject: createAction('reject') };
}
