/*
 * Connects the tree's drop events to the mail commands. A moved row is resolved to a single
 * request, tried as a favourite, a folder and then a tag. Dropped mail is moved at once if the
 * destination is a folder; for other items it goes into state, which mounts `MarkDropCommand` to
 * tag or flag it. The caller has to render `dropHolder`, or those mounted commands never run.
 */
import type { NavItemIdentity } from 'corvane-core-sdk';
import { SystemFlagIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { useEffect, useRef, useState } from 'react';
import { useCoreSDK, useReportOutcome } from '#web/hooks/index.ts';
import { useBatchAddTagAction, useMarkAction } from '../../commands/markCommands.tsx';
import { useMoveMails } from '../../commands/moveCommands.ts';
import { type MailDragData, useMailDragDataAccessor } from '../../shared/dragData.ts';
import { useFavoriteCommands } from '../favorites/useFavoriteCommands.ts';
import type { NavigationTreeModel } from '../model/treeNode.ts';
import {
  isMailDropValid,
  type NavigationDropIntent,
  resolveFavoriteDrop,
  resolveFolderDrop,
  resolveTagDrop,
} from './dropResolvers.ts';
import type { TreeDropHandlers } from './useTreeDrag.ts';

interface MailDrop {
  data: MailDragData;
  destination: NavItemIdentity;
}

/** Turns drops into requests. Mail ids mean nothing in another mailbox, hence `ownsMailList`. */
export function useNavigationDrops(model: NavigationTreeModel, ownsMailList: boolean) {
  const navigation = useCoreSDK().mailSDK.getNavigationRM();
  const report = useReportOutcome();
  const { moveNavFav } = useFavoriteCommands();
  const { getDragSourceData } = useMailDragDataAccessor();
  const { moveMails, contextHolder } = useMoveMails();
  // Keeps the last drop after its command has run, so that the command's `contextHolder` stays
  // rendered.
  const [mailDrop, setMailDrop] = useState<MailDrop & { key: number }>();

  // Returns the request as a function and doesn't start it, so that asking whether a drop is
  // possible has no side effect. The first resolver that accepts the intent wins.
  function resolveRequest(intent: NavigationDropIntent) {
    const placement = resolveFavoriteDrop(model, intent);
    if (placement) return () => moveNavFav(placement);
    const folderMove = resolveFolderDrop(model, intent);
    if (folderMove) {
      return async () =>
        report(await navigation.moveFolder(folderMove), { failureKey: 'mail.nav.move.folder.err' });
    }
    const tagMove = resolveTagDrop(model, intent);
    if (!tagMove) return undefined;
    return async () =>
      report(await navigation.moveTag(tagMove), { failureKey: 'mail.nav.move.tag.err' });
  }

  const dropHandlers: TreeDropHandlers = {
    // Asked repeatedly while a row is dragged, so it only resolves; `onMove` resolves again and
    // then runs the request.
    canMove: (intent) => resolveRequest(intent) !== undefined,
    onMove: (intent) => void resolveRequest(intent)?.(),
    // Needs a list that belongs to this mailbox, a node with an item behind it and mail being
    // dragged.
    canAcceptExternalDrop({ domain }) {
      const data = getDragSourceData();
      return Boolean(ownsMailList && domain && data && isMailDropValid(domain, data));
    },
    onExternalDrop({ domain }) {
      const data = getDragSourceData();
      if (!domain || !data) return;
      if (domain.type === MailNavType.Folder) {
        void moveMails({ target: data.actionTarget, trait: data.trait }, domain.id);
        return;
      }
      // The key grows with each drop, 1 and then 2, so dropping the same mail on the same item
      // again mounts a new command with a fresh `hasRun`.
      setMailDrop((last) => ({ key: (last?.key ?? 0) + 1, data, destination: domain }));
    },
  };
  const dropHolder = (
    <>
      {contextHolder}
      {mailDrop && (
        <MarkDropCommand
          key={mailDrop.key}
          data={mailDrop.data}
          destination={mailDrop.destination}
        />
      )}
    </>
  );
  return { dropHandlers, dropHolder };
}

/** These commands are hooks bound to their target, so each drop mounts them and runs one, once. */
function MarkDropCommand({ data, destination: { type, id } }: MailDrop) {
  const input = { target: data.actionTarget, trait: data.trait };
  const addTag = useBatchAddTagAction(data.actionTarget);
  // Both hooks are called whatever the destination is, as hooks can't be conditional; the effect
  // picks which one to run.
  const flag = useMarkAction(
    input,
    id === SystemFlagIds.complete ? 'markComplete' : 'markFollowUp',
  );
  const hasRun = useRef(false);

  // There is no dependency list, so the effect runs after every render, and the ref keeps the
  // command from being sent again.
  useEffect(() => {
    if (hasRun.current) return;
    hasRun.current = true;
    // The star goes through the tag command although its type is a flag. Other flags use `flag`,
    // which marks as complete or for follow-up.
    if (type === MailNavType.Flag && id !== SystemFlagIds.star) void flag.action?.();
    else void addTag.action?.({ addTagIdList: [id] });
  });

  return (
    <>
      {addTag.contextHolder}
      {flag.contextHolder}
    </>
  );
}
