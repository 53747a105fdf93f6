/*
 * Works out what the mail commands of a list act on and offers them in a context menu and, in
 * selection mode, an action bar. The scope and row id give one target, and the target gives one
 * set of actions that menu and bar share. A menu requested through `menuPosition` waits while its
 * conversation is pending, and a pointer press or an unhandled key cancels the wait. The bar's
 * menu button opens the menu without waiting.
 */
import { useContextMenu } from 'corvane-component';
import { MailItemType } from 'corvane-interface';
import { useEffect, useEffectEvent } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';
import { getTagSelection, runsAsTask, useMailMenuActions } from '../../commands/index.ts';
import type { DeleteTarget } from '../selection/useDeletionQueue.ts';
import { countSelection } from '../selection/useMailListSelection.ts';
import type { MenuPosition } from '../view/ListViewport.tsx';
import { type CommandScope, getListTarget } from './listTarget.ts';
import { MailListActionBar, MailListActionBarLegacy } from './MailListActionBar.tsx';
import { useGetContextMenu } from './useGetContextMenu.tsx';
import { useMenuSession } from './useMenuSession.ts';

export interface ListCommandsProps {
  scope: CommandScope;
  total: number | undefined;
  /** The row under the menu or the keyboard's cursor; absent for the ticked rows. */
  rowId: string | undefined;
  /** Each new record opens the menu. */
  menuPosition: MenuPosition | undefined;
  /**
   * Gets back the very object the menu was opened with, also if the wait was cancelled before
   * anything showed.
   */
  onMenuClose: (position: MenuPosition) => void;
  /** Called with what deletes the targets of the Delete key, once it has loaded. */
  onReady: (deleteTarget: DeleteTarget) => void;
  onDeleteKey: (options: { isRepeat: boolean }) => void;
  onLeaveSelection: () => void;
  onReload: () => void;
}

/** Runs the mail commands for a list: its context menu and its action bar. */
export function ListCommands(props: ListCommandsProps) {
  const { scope, menuPosition, onReady } = props;
  const { selection } = scope;
  const { mailListActionBarV2 } = useFeatureSet();
  const { target, trait: listedTrait } = getListTarget(scope, props.rowId);
  // With "select all" `ids` is empty, so this stays false even if one conversation is left.
  const isSession = target.type === MailItemType.session && target.ids.length === 1;
  const session = useMenuSession(menuPosition && isSession ? target.ids[0] : undefined);
  // Restrictions of the loaded conversation override those read from its row.
  const trait = isSession ? { ...listedTrait, ...session.restrictions } : listedTrait;
  const actions = useMailMenuActions({
    target,
    trait,
    mailId: isSession ? session.latestMailId : undefined,
    reloadSpamMailList: props.onReload,
  });
  const tagSelection = getTagSelection(target);
  const isLongTask = runsAsTask(target);
  const { openContextMenu, contextMenuHolder } = useContextMenu();
  const getContextMenu = useGetContextMenu(actions, {
    folderId: trait.folderId,
    isSingleMail: target.type === MailItemType.mail && target.ids.length === 1,
    isLongTask,
    tagSelection,
  });

  function openMenu(position: MenuPosition) {
    const event = { ...position, target: null, preventDefault: () => undefined };
    const onClose = () => props.onMenuClose(position);
    // The entries are built once, at opening, and don't follow later renders.
    openContextMenu(event, { items: getContextMenu(), withInput: true, onClose });
  }
  // Reads the latest actions without being a dependency; `openMenu` is new on every render and
  // would reopen the menu each time.
  const openRequestedMenu = useEffectEvent(openMenu);
  // At most one of `pendingPosition` and `readyPosition` is set, so the cancel listeners go when
  // the menu opens.
  const pendingPosition = session.isPending ? menuPosition : undefined;
  const closeMenu = useEffectEvent(props.onMenuClose);
  useEffect(() => {
    if (!pendingPosition) return;
    // The user has gone on to something else.
    const cancel = () => closeMenu(pendingPosition);
    // The list keeps the keys that are meant for the menu.
    const cancelByKey = ({ defaultPrevented }: KeyboardEvent) => defaultPrevented || cancel();
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener('pointerdown', cancel, { capture: true, signal });
    // Not in the capture phase: `defaultPrevented` only tells something after the handlers further
    // down have run.
    document.addEventListener('keydown', cancelByKey, { signal });
    return () => listening.abort();
  }, [pendingPosition]);
  const readyPosition = session.isPending ? undefined : menuPosition;
  useEffect(() => readyPosition && openRequestedMenu(readyPosition), [readyPosition]);

  const { deleteTarget } = actions;
  // Without dependencies, this hands over the current `deleteTarget` after every render. An
  // `onReady` that sets new state each time would loop.
  useEffect(() => onReady(deleteTarget));

  const ActionBar = mailListActionBarV2 ? MailListActionBar : MailListActionBarLegacy;
  return (
    <>
      {selection.isInSelectionMode && (
        <ActionBar
          selection={selection}
          selectedCount={countSelection(selection, props.total)}
          actions={actions}
          folderId={trait.folderId}
          tagSelection={tagSelection}
          isLongTask={isLongTask}
          actionTargetKey={JSON.stringify([target.ids, target.excludeIds])}
          onOpenMenu={({ currentTarget }) => {
            // A button with left 300 and bottom 48 puts the menu at 300, 52.
            const { left, bottom } = currentTarget.getBoundingClientRect();
            openMenu({ clientX: left, clientY: bottom + 4 });
          }}
          onDeleteKey={props.onDeleteKey}
          onCancel={props.onLeaveSelection}
        />
      )}
      {contextMenuHolder}
      {actions.contextHolder}
    </>
  );
}
