import { useReactiveModelResource } from 'corvane-component';
import type { MailSDK } from 'corvane-core-sdk';
import type { MailAuditStatus } from 'corvane-request-routes';
import { useEffect } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

/** Undefined until the list's model exists. */
export function useMailAuditList(status: MailAuditStatus) {
  const { mailSDK } = useCoreSDK();
  const { resource, connectReactiveModel } =
    useReactiveModelResource<ReturnType<MailSDK['getMailAuditListRM']>>();
  useEffect(
    () => connectReactiveModel(() => ({ model: mailSDK.getMailAuditListRM(status) })),
    [connectReactiveModel, mailSDK, status],
  );
  if (!resource) return undefined;
  const { model, value } = resource;
  return { value, loadMore: () => void model.loadMore() };
}
