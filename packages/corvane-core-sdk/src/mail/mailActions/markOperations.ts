import { type EitherResult, ok } from 'corvane-err-utils';
import { MailItemType, RpcMailOperation } from 'corvane-interface';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { MailTagUpdatePayload } from '../../events/mailEvents.ts';
import { MailChangeTagIds } from '../constants/index.ts';
import type { MailItemTarget } from '../records.ts';
import { requestMailOperation } from './operateMail.ts';

type Outcome = Promise<EitherResult<undefined>>;

/** Recounting is costly for the service, so a batch asks for it with its last slice only. */
type Recount = { recount?: boolean };

/**
 * The navigation gets the service's new counts rather than differences, which would be counted
 * twice when the push of the same change arrives first.
 */
export async function updateReadStatus(
  deps: SdkDeps,
  {
    type,
    items,
    isRead,
    recount = true,
  }: { type: MailItemType; items: readonly { id: string }[]; isRead: boolean } & Recount,
): Outcome {
  const ids = items.map(({ id }) => id);
  const op = isRead ? RpcMailOperation.MarkRead : RpcMailOperation.MarkUnread;
  const result = await requestMailOperation(deps, {
    op,
    target: { type, ids },
    folderCount: recount,
    tagCount: recount,
  });
  if (result.isErr()) return result;
  if (type === MailItemType.mail)
    deps.globalEventBus.emit('MailReadStatusUpdate', { mailIds: ids, isRead });
  else
    deps.globalEventBus.emit('SessionReadStatusUpdate', {
      sessionIds: ids,
      isRead,
      isLocalSync: false,
    });
  deps.recounts.publish(result.value);
  return ok();
}

export async function changeTag(
  deps: SdkDeps,
  { type, ids, tagAdd, tagRemove, recount = true }: MailTagUpdatePayload & Recount,
): Outcome {
  const result = await requestMailOperation(deps, {
    op: RpcMailOperation.ChangeTag,
    target: { type, ids },
    folderCount: false,
    tagCount: recount,
    addtionalArgument: JSON.stringify({ tagAdd, tagRemove }),
  });
  if (result.isErr()) return result;
  deps.globalEventBus.emit('MailTagUpdate', { type, ids, tagAdd, tagRemove });
  deps.recounts.defer(result.value);
  return ok();
}

export function clearImportantTag(deps: SdkDeps, target: MailItemTarget): Outcome {
  return changeTag(deps, {
    ...target,
    tagAdd: [],
    tagRemove: [MailChangeTagIds.ChangeToImportantMatter],
  });
}

/** Removes both the complete and the follow-up flag. */
export function clearMatterTag(deps: SdkDeps, target: MailItemTarget): Outcome {
  const tagRemove = [
    MailChangeTagIds.ChangeToCompleteMatter,
    MailChangeTagIds.ChangeToFollowUpMatter,
  ];
  return changeTag(deps, { ...target, tagAdd: [], tagRemove });
}
