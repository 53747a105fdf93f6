import { type EitherResult, err, ok } from 'corvane-err-utils';
import { MailItemType, RpcMailOperation } from 'corvane-interface';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { mailNotFoundCode, SystemFolderIds } from '../constants/index.ts';
import type { MailItemTarget } from '../records.ts';
import { type ConversationScope, findMovingMails } from './movingMails.ts';
import { operateMail } from './operateMail.ts';

/** The mails of a few conversations fit into one request, and very long ones don't make it endless. */
const namedMailLimit = 100;

type Outcome = Promise<EitherResult<undefined>>;

const reportTypeToOpMap = {
  spam: RpcMailOperation.MarkSpam,
  phishing: RpcMailOperation.MarkPhishing,
} as const;

export type MailReportType = keyof typeof reportTypeToOpMap;

type RelocationTarget = MailItemTarget & ConversationScope;

interface Relocation {
  op: RpcMailOperation;
  argument?: string;
  /** Absent when the mails are gone for good. */
  destFolderId?: string;
}

const requestRelocation = (
  deps: SdkDeps,
  { type, ids }: MailItemTarget,
  { op, argument }: Relocation,
): Outcome =>
  operateMail(deps, {
    op,
    target: { type, ids },
    folderCount: true,
    tagCount: false,
    addtionalArgument: argument,
  });

function announce(
  { globalEventBus }: SdkDeps,
  { type, ids }: MailItemTarget,
  { destFolderId }: Relocation,
): void {
  if (ids.length === 0) return;
  if (destFolderId !== undefined)
    globalEventBus.emit('MailFolderIdUpdate', { type, ids, destFolderId });
  else if (type === MailItemType.mail) globalEventBus.emit('MailFolderIdUpdate', { type, ids });
  else globalEventBus.emit('SessionDeleteUpdate', { ids });
}

async function relocate(deps: SdkDeps, target: RelocationTarget, relocation: Relocation): Outcome {
  if (target.type === MailItemType.session) return relocateConversations(deps, target, relocation);
  const result = await requestRelocation(deps, target, relocation);
  if (result.isOk()) announce(deps, target, relocation);
  return result;
}

/**
 * Names the mails to the service. Of a conversation, it would take all that there is by then, such as what
 * the user has sent, and mail that they have never seen.
 */
async function relocateConversations(
  deps: SdkDeps,
  target: RelocationTarget,
  relocation: Relocation,
): Outcome {
  const scope = { ...target, toFolderId: relocation.destFolderId };
  const found = await findMovingMails(deps, target.ids, scope, { isComplete: true });
  if (found.isErr()) return withoutValue(found);
  const whole = found.value.filter(({ mailIds }) => !mailIds).map(({ sessionId }) => sessionId);
  const named = found.value.flatMap(({ mailIds = [] }) => mailIds);
  const targets: MailItemTarget[] = [];
  if (whole.length > 0) targets.push({ type: MailItemType.session, ids: whole });
  for (let start = 0; start < named.length; start += namedMailLimit) {
    const ids = named.slice(start, start + namedMailLimit);
    targets.push({ type: MailItemType.mail, ids });
  }
  const results = await Promise.all(targets.map((one) => requestRelocation(deps, one, relocation)));
  // What is gone from one of the requests is no failure of the others.
  const isGone = (result: EitherResult<undefined>) =>
    result.isErr() && result.value.code === mailNotFoundCode;
  const failure = results.find((result) => result.isErr() && !isGone(result));
  if (failure) return failure;
  if (results.length > 0 && results.every(isGone)) return results[0] ?? ok();

  const leaving = found.value.filter(({ isLeaving }) => isLeaving);
  if (targets.length === 0 && leaving.length === 0)
    return err({ code: mailNotFoundCode, reason: 'None of the mails is where the list shows it.' });
  const ids = leaving.map(({ sessionId }) => sessionId);
  announce(deps, { type: MailItemType.session, ids }, relocation);
  const rest = found.value.flatMap(({ isLeaving, mailIds = [] }) => (isLeaving ? [] : mailIds));
  announce(deps, { type: MailItemType.mail, ids: rest }, relocation);
  return ok();
}

const toJsonUnlessEmpty = (values: readonly string[]) =>
  values.length > 0 ? JSON.stringify(values) : undefined;

export function deleteMail(deps: SdkDeps, target: RelocationTarget): Outcome {
  return relocate(deps, target, {
    op: RpcMailOperation.Delete,
    destFolderId: SystemFolderIds.deleted,
  });
}

export function permanentlyDeleteMail(deps: SdkDeps, target: RelocationTarget): Outcome {
  return relocate(deps, target, { op: RpcMailOperation.PermanentlyDelete });
}

export function moveMail(
  deps: SdkDeps,
  params: RelocationTarget & { destFolderId: string },
): Outcome {
  const { destFolderId } = params;
  return relocate(deps, params, {
    op: RpcMailOperation.Move,
    argument: destFolderId,
    destFolderId,
  });
}

export function reportMail(
  deps: SdkDeps,
  params: RelocationTarget & {
    reportType: MailReportType;
    addToBlacklistAddresses?: readonly string[];
  },
): Outcome {
  return relocate(deps, params, {
    op: reportTypeToOpMap[params.reportType],
    argument: toJsonUnlessEmpty(params.addToBlacklistAddresses ?? []),
    destFolderId: SystemFolderIds.spam,
  });
}

export function trustMail(
  deps: SdkDeps,
  params: RelocationTarget & {
    addToWhitelistAddresses?: readonly string[];
    addToWhitelistDomains?: readonly string[];
  },
): Outcome {
  const { addToWhitelistAddresses = [], addToWhitelistDomains = [] } = params;
  return relocate(deps, params, {
    op: RpcMailOperation.Trust,
    argument: toJsonUnlessEmpty([
      ...addToWhitelistAddresses,
      ...addToWhitelistDomains.map((domain) => `@${domain}`),
    ]),
    destFolderId: SystemFolderIds.inbox,
  });
}

/** The service moves the matching mail in its own time; the caller reloads the affected list. */
export async function createAsyncMoveMailsTask(
  { requestClient, globalEventBus }: SdkDeps,
  {
    targetFolderId,
    conditions: { fromAddresses = [], fromDomains = [], folderIds = [] },
  }: {
    targetFolderId: string;
    conditions: { fromAddresses?: string[]; fromDomains?: string[]; folderIds?: string[] };
  },
): Outcome {
  const task = { targetFolderId, conditions: { fromAddresses, fromDomains, folderIds } };
  const result = await requestClient.request('CreateAsyncMoveMailsTask', task);
  if (result.isOk()) globalEventBus.emit('CreateAsyncMoveMailsTask', task);
  return withoutValue(result);
}
