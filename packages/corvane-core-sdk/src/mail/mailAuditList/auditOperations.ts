import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isNotFound,
  ok,
} from 'corvane-err-utils';
import {
  QueryMimeItemsOpTypes,
  QueryMimeItemsStorageTypes,
  RpcMailOperation,
} from 'corvane-interface';
import { confirmIfLost } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { parseAddrSpec } from '../../utils/parseAddrSpec.ts';
import {
  convertRPCMailDataToMailDetailData,
  type MailDetail,
} from '../mailDetail/mailDetailData.ts';
import { queryMailAuditList } from './queryMailAuditList.ts';

export type MailAuditOperationType = 'approve' | 'reject' | 'delete';

export interface MailAuditError extends BasicError {
  /** The service's reason, by mail id. */
  failedItems?: Readonly<Record<string, unknown>>;
}

/** When only some items fail, the others still leave the lists. */
export async function operateMailAuditItems(
  deps: SdkDeps,
  { mailIds, operationType }: { mailIds: readonly string[]; operationType: MailAuditOperationType },
): Promise<EitherResult<undefined, MailAuditError>> {
  const key = 'MailOperateMailAuditItems';
  const storageOwner = await deps.getUserSettingField('email');
  const result = await confirmIfLost(
    () =>
      deps.requestClient.request(key, {
        storageOwner,
        storageType: QueryMimeItemsStorageTypes.MailAudit,
        opTarget: JSON.stringify({ items: mailIds }),
        ...(operationType === 'delete'
          ? { op: RpcMailOperation.PermanentlyDelete }
          : {
              opContext: JSON.stringify({ action: operationType }),
              op: QueryMimeItemsOpTypes.MailAudit,
            }),
      }),
    async () =>
      (await isDone(deps, { mailIds, operationType })).applyOnOk((isDone) =>
        isDone ? { successTarget: { items: [...mailIds] } } : undefined,
      ),
  );
  if (result.isErr()) return result;

  const { successTarget, failTargetMap } = result.value;
  const doneIds = successTarget?.items ?? (failTargetMap ? [] : mailIds);
  if (doneIds.length > 0) deps.globalEventBus.emit('MailAuditItemsRemove', { mailIds: doneIds });
  if (!failTargetMap) return ok();
  const [message] = Object.values(failTargetMap);
  return err({
    code: GlobalErrCode.MAIL_AUDIT_HAS_FAILED_TARGET,
    message: typeof message === 'string' ? message : undefined,
    reason: '[MailOperateMailAuditItems] request success, but has failed target',
    failedItems: failTargetMap,
  });
}

/** Whether the latest reviews hold these. A deleted mail is in no list any more. */
async function isDone(
  deps: SdkDeps,
  { mailIds, operationType }: Parameters<typeof operateMailAuditItems>[1],
): Promise<EitherResult<boolean>> {
  if (operationType === 'delete') {
    for (const mailId of mailIds) {
      const mail = await getMailAuditDetail(deps, { mailId });
      if (mail.isOk()) return ok(false);
      if (!isNotFound(mail.value)) return mail;
    }
    return ok(true);
  }
  const wanted = operationType === 'approve' ? 'agreed' : 'rejected';
  const latest = await queryMailAuditList(deps, { status: 'resolved', offset: 0, length: 100 });
  return latest.applyOnOk(({ dataList = [] }) =>
    mailIds.every((id) =>
      dataList.some(({ mailId, result }) => mailId === id && result === wanted),
    ),
  );
}

/** Held mail is kept in the store of the domain's postmaster, whoever reviews it. */
export async function getMailAuditDetail(
  deps: SdkDeps,
  { mailId }: { mailId: string },
): Promise<EitherResult<MailDetail>> {
  const address = parseAddrSpec(await deps.getUserSettingField('email'));
  if (address.isErr()) return address;
  const result = await deps.requestClient.request('MailQueryAuditMailDetail', {
    storageOwner: `postmaster@${address.value.domain}`,
    storageType: QueryMimeItemsStorageTypes.MailAudit,
    itemId: mailId,
    full: 1,
  });
  return result.applyOnOk(({ data }) => convertRPCMailDataToMailDetailData(deps, data));
}
