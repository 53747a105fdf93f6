import type { MailAuditStatus } from 'corvane-request-routes';
import { useCallback } from 'react';
import { useCoreSDK, useModel } from '#web/hooks/index.ts';

/** Undefined until the list's model exists. */
export function useMailAuditList(status: MailAuditStatus) {
  const { mailSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => mailSDK.getMailAuditListRM(status), [mailSDK, status]),
  );
  return (
    model &&
    value && {
      value,
      loadMore: () => void model.loadMore(),
      reload: () => void model.reload({ isSilence: true }),
    }
  );
}
