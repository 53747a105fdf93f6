import type { EitherResult } from 'corvane-err-utils';
import { MailItemType, RpcMailOperation } from 'corvane-interface';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { SystemFolderIds } from '../constants/index.ts';
import type { MailItemTarget } from '../records.ts';
import { operateMail } from './operateMail.ts';

type Outcome = Promise<EitherResult<undefined>>;

const reportTypeToOpMap = {
  spam: RpcMailOperation.MarkSpam,
  phishing: RpcMailOperation.MarkPhishing,
} as const;

export type MailReportType = keyof typeof reportTypeToOpMap;

/** Without `destFolderId`, the items are gone for good. */
async function relocate(
  deps: SdkDeps,
  { type, ids }: MailItemTarget,
  {
    op,
    argument,
    destFolderId,
  }: { op: RpcMailOperation; argument?: string; destFolderId?: string },
): Outcome {
  const target = { type, ids };
  const result = await operateMail(deps, {
    op,
    target,
    folderCount: true,
    tagCount: false,
    addtionalArgument: argument,
  });
  if (result.isErr()) return result;
  if (destFolderId !== undefined)
    deps.globalEventBus.emit('MailFolderIdUpdate', { ...target, destFolderId });
  else if (type === MailItemType.mail) deps.globalEventBus.emit('MailFolderIdUpdate', target);
  else deps.globalEventBus.emit('SessionDeleteUpdate', { ids });
  return result;
}

const toJsonUnlessEmpty = (values: readonly string[]) =>
  values.length > 0 ? JSON.stringify(values) : undefined;

export function deleteMail(deps: SdkDeps, target: MailItemTarget): Outcome {
  return relocate(deps, target, {
    op: RpcMailOperation.Delete,
    destFolderId: SystemFolderIds.deleted,
  });
}

export function permanentlyDeleteMail(deps: SdkDeps, target: MailItemTarget): Outcome {
  return relocate(deps, target, { op: RpcMailOperation.PermanentlyDelete });
}

export function moveMail(
  deps: SdkDeps,
  params: MailItemTarget & { destFolderId: string },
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
  params: MailItemTarget & {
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
  params: MailItemTarget & {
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
