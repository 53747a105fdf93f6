/*
 * Turns the mail commands of a selection into the entries of a context menu. Plain commands go
 * through renderCommands, which leaves out those that are absent or not to be shown, while tagging
 * and moving become submenus with panels of their own. The entries reach composeMenuSections as
 * four separate arrays: answering, marking, filing and opening.
 */
import { CorVaneInputMenuPanel, CorVaneSubMenu } from 'corvane-component';
import { composeMenuSections } from '#web/utils/index.ts';
import {
  createMoveAdapter,
  type getTagSelection,
  isMenuActionShown,
  type MailMenuActions,
  type MenuAction,
} from '../../commands/index.ts';
import { MailFolderSelect } from '../../shared/folderSelect/index.ts';
import { renderActionMenuItem } from './renderActionMenuItem.tsx';
import { TagsPanel } from './TagsPanel.tsx';

/**
 * The loose comparison drops null as well as undefined, but would keep false, 0 and an empty
 * string.
 */
const nonNullableFilter = <Value,>(value: Value | undefined): value is Value => value != null;

/**
 * Absent commands have to go first, because isMenuActionShown is given a command and not
 * undefined.
 */
const renderCommands = (...commands: (MenuAction | undefined)[]) =>
  commands
    .filter(nonNullableFilter)
    .filter(isMenuActionShown)
    .map((command) => renderActionMenuItem(command));

export function MoveToFolderSelect({
  move,
  folderId,
}: {
  move: MailMenuActions['move'];
  folderId: string | undefined;
}) {
  return (
    <CorVaneInputMenuPanel>
      <MailFolderSelect
        enableSystemFolder
        enablePopFolder
        showFolderIcon
        selectedFolderId={folderId}
        {...createMoveAdapter(move)}
      />
    </CorVaneInputMenuPanel>
  );
}

/** Returns a function that builds the entries of the rows' menu. */
export function useGetContextMenu(
  actions: MailMenuActions,
  {
    folderId,
    isSingleMail,
    isLongTask,
    tagSelection,
  }: {
    folderId: string | undefined;
    isSingleMail: boolean;
    isLongTask: boolean;
    tagSelection: ReturnType<typeof getTagSelection>;
  },
) {
  const { move, changeTags } = actions;
  // Nothing is built until the returned function is called, and it then uses the actions and
  // options of the render that created it. Where tagging or moving has no action, `&&` leaves
  // undefined in the array, so these two arrays are filtered once more.
  return () =>
    composeMenuSections(
      renderCommands(actions.reply, actions.replyAll, actions.forward, actions.forwardAsAttachment),
      [
        ...renderCommands(
          actions.markRead,
          actions.markUnread,
          actions.markImportant,
          actions.removeImportant,
          actions.markFollowUp,
          actions.markComplete,
          actions.clearFlag,
        ),
        changeTags.action && (
          <CorVaneSubMenu key="tags" title={changeTags.title}>
            <TagsPanel actions={actions} tagSelection={tagSelection} closesMenu={isLongTask} />
          </CorVaneSubMenu>
        ),
      ].filter(nonNullableFilter),
      [
        ...renderCommands(actions.delete, actions.reportSpam, actions.trustMail),
        move.action && (
          <CorVaneSubMenu key="move" title={move.title}>
            <MoveToFolderSelect move={move} folderId={folderId} />
          </CorVaneSubMenu>
        ),
        ...(isSingleMail ? renderCommands(actions.createRule, actions.manageRules) : []),
      ].filter(nonNullableFilter),
      renderCommands(actions.openInNewTab),
    );
}
