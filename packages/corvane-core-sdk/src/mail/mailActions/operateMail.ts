import { type EitherResult, ok } from 'corvane-err-utils';
import { MailItemType, RpcMailOperation, toNumericBoolean } from 'corvane-interface';
import type { MailRecounts } from 'corvane-request-routes';
import * as z from 'zod/mini';
import { resendIfLost } from '../../base/resendIfLost.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import type { MailItemTarget } from '../records.ts';

export interface OperateMailParams {
  op: RpcMailOperation;
  target: MailItemTarget;
  /** Asks the service to recount the folders. */
  folderCount: boolean;
  tagCount: boolean;
  addtionalArgument?: string;
}

const counts = z.optional(
  z.array(z.object({ id: z.string(), total: z.number(), unread: z.number() })),
);
const recountedSchema = z.object({
  extend: z.object({ mailNav: z.object({ folders: counts, tags: counts }) }),
});

/** Each move gives a mail a new id, so a moved mail can't be found by the old one. */
const movedCode = 'mail.notFound';
const keepingOperations: readonly RpcMailOperation[] = [
  RpcMailOperation.MarkRead,
  RpcMailOperation.MarkUnread,
  RpcMailOperation.ChangeTag,
];

/** Resolves to the new counts. Unreadable ones are dropped: the operation itself succeeded. */
export async function requestMailOperation(
  { requestClient }: SdkDeps,
  { op, target, folderCount, tagCount, addtionalArgument }: OperateMailParams,
): Promise<EitherResult<MailRecounts | undefined>> {
  const ids = JSON.stringify(target.ids);
  const { result, isRepeated } = await resendIfLost(() =>
    requestClient.request('MailOperateMails', {
      ...(target.type === MailItemType.mail ? { mails: ids } : { sessions: ids }),
      folderCount: toNumericBoolean(folderCount),
      tagCount: toNumericBoolean(tagCount),
      op,
      ...(addtionalArgument !== undefined && { argument: addtionalArgument }),
    }),
  );
  if (result.isErr()) {
    const hasMoved = isRepeated && result.value.code === movedCode;
    return hasMoved && !keepingOperations.includes(op) ? ok(undefined) : result;
  }
  return ok(recountedSchema.safeParse(result.value).data?.extend.mailNav);
}

export async function operateMail(
  deps: SdkDeps,
  params: OperateMailParams,
): Promise<EitherResult<undefined>> {
  const result = await requestMailOperation(deps, params);
  if (result.isOk()) deps.recounts.defer(result.value);
  return withoutValue(result);
}
