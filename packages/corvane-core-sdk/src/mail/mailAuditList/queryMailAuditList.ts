import { type EitherResult, ok } from 'corvane-err-utils';
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { MailAuditStatus } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';

/** One page of the mail that the user has to review, or has reviewed. */
export async function queryMailAuditList(
  deps: SdkDeps,
  { status, offset, length }: { status: MailAuditStatus; offset: number; length: number },
) {
  return deps.requestClient.request('MailQueryAuditMailList', {
    storageOwner: await deps.getUserSettingField('email'),
    storageType: QueryMimeItemsStorageTypes.MailAudit,
    query: JSON.stringify({ status }),
    offset,
    length,
  });
}

/** Whether the user reviews held mail. The service tells it only by what it has held for them. */
export async function isMailAuditor(deps: SdkDeps): Promise<EitherResult<boolean>> {
  for (const status of ['pending', 'resolved'] as const) {
    const page = await queryMailAuditList(deps, { status, offset: 0, length: 1 });
    if (page.isErr()) return page;
    if (page.value.total > 0) return ok(true);
  }
  return ok(false);
}
