import { type EitherResult, ok } from 'corvane-err-utils';
import { MailItemType, RpcMailOperation, toNumericBoolean } from 'corvane-interface';
import type { MailRecounts } from 'corvane-request-routes';
import { resendAndCount } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { mailNotFoundCode } from '../constants/index.ts';
import type { MailItemTarget } from '../records.ts';

export interface OperateMailParams {
  op: RpcMailOperation;
  target: MailItemTarget;
  /** Asks the service to recount the folders. */
  folderCount: boolean;
  tagCount: boolean;
  addtionalArgument?: string;
}

const keepingOperations: readonly RpcMailOperation[] = [
  RpcMailOperation.MarkRead,
  RpcMailOperation.MarkUnread,
  RpcMailOperation.ChangeTag,
];

const isGone = (result: EitherResult<unknown>) =>
  result.isErr() && result.value.code === mailNotFoundCode;

/** A few conversations can have many mails. */
const mailsPerRequest = 100;

/** Resolves to the new counts. */
export async function requestMailOperation(
  deps: SdkDeps,
  params: OperateMailParams,
): Promise<EitherResult<MailRecounts | undefined>> {
  const { requestClient, recounts } = deps;
  const { op, target, folderCount, tagCount, addtionalArgument } = params;
  const isMail = target.type === MailItemType.mail;
  if (isMail && target.ids.length > mailsPerRequest) {
    const request = (ids: readonly string[]) =>
      requestMailOperation(deps, { ...params, target: { ...target, ids } });
    const first = await request(target.ids.slice(0, mailsPerRequest));
    if (first.isErr() && !isGone(first)) return first;
    const rest = await request(target.ids.slice(mailsPerRequest));
    return isGone(rest) ? first : rest;
  }
  async function send(items: readonly string[]) {
    const dropOlderCounts = recounts.start();
    const response = await requestClient.request('MailOperateMails', {
      [isMail ? 'mails' : 'sessions']: JSON.stringify(items),
      folderCount: toNumericBoolean(folderCount),
      tagCount: toNumericBoolean(tagCount),
      op,
      ...(addtionalArgument !== undefined && { argument: addtionalArgument }),
    });
    return response.applyOnOk((value) => dropOlderCounts(value.extend?.mailNav));
  }
  // Marks are sent again by the request client. A conversation may have got a mail meanwhile, which
  // would go along unseen.
  const { result, isRepeated } =
    isMail && !keepingOperations.includes(op)
      ? await resendAndCount(() => send(target.ids))
      : { result: await send(target.ids), isRepeated: false };
  if (!isMail || !isGone(result)) return result;

  // The service refuses all if one is missing, so the others are still where they were.
  const singles =
    target.ids.length > 1 ? await Promise.all(target.ids.map((id) => send([id]))) : [];
  const failed = singles.find((one) => one.isErr() && !isGone(one));
  if (failed) return failed;
  return singles.findLast((one) => one.isOk()) ?? (isRepeated ? ok(undefined) : result);
}

export async function operateMail(
  deps: SdkDeps,
  params: OperateMailParams,
): Promise<EitherResult<undefined>> {
  const result = await requestMailOperation(deps, params);
  if (result.isOk()) deps.recounts.defer(result.value);
  return withoutValue(result);
}
