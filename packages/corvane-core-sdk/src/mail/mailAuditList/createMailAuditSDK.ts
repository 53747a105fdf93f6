import type { MailAuditStatus } from 'corvane-request-routes';
import { bindDeps } from '../../base/bindDeps.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getMailAuditDetail, operateMailAuditItems } from './auditOperations.ts';
import { MailAuditListReactiveModel } from './MailAuditListReactiveModel.ts';
import { isMailAuditor } from './queryMailAuditList.ts';

export function createMailAuditSDK(deps: SdkDeps) {
  return {
    /** A new model each time, because the service announces no changes of these lists. */
    getMailAuditListRM: (status: MailAuditStatus) => new MailAuditListReactiveModel(deps, status),
    ...bindDeps(deps, { isMailAuditor, operateMailAuditItems, getMailAuditDetail }),
  };
}
