import { CorVaneMenuItem, CorVaneSubMenu, CorVaneTooltip } from 'corvane-component';
import type { ReactNode } from 'react';
import type { CommandResult } from '#web/hooks/index.ts';
import {
  createMoveAdapter,
  type FolderCommand,
  isMenuActionShown,
  type MenuAction,
} from '../../commands/index.ts';
import { renderActionMenuItem } from '../../list/menus/renderActionMenuItem.tsx';
import { MailFolderSelect } from '../../shared/folderSelect/index.ts';
import type { HeaderActionItem } from '../header/HeaderActions.tsx';

/** Entries without icons. Commands that don't apply are left out. */
export const renderPlainItems = (...commands: (MenuAction | undefined)[]) =>
  commands.filter(isMenuActionShown).map((command) => renderActionMenuItem(command));

export function renderIconItem({ title, icon, action, disabledTooltip }: MenuAction) {
  return (
    <CorVaneMenuItem
      key={title}
      icon={icon}
      disabled={disabledTooltip !== undefined}
      onClick={({ domEvent }) => {
        domEvent.preventDefault();
        void action?.({});
      }}
    >
      <CorVaneTooltip title={disabledTooltip} placement="right">
        <span>{title}</span>
      </CorVaneTooltip>
    </CorVaneMenuItem>
  );
}

export const renderIconItems = (...commands: (MenuAction | undefined)[]) =>
  commands.filter(isMenuActionShown).map(renderIconItem);

export function renderFolderSubMenu(
  command: FolderCommand,
  folderId: string | undefined,
  icon?: ReactNode,
) {
  if (!command.action) return [];
  return [
    <CorVaneSubMenu key={command.title} title={command.title} icon={icon}>
      <MailFolderSelect
        enableSystemFolder
        enablePopFolder
        showFolderIcon
        selectedFolderId={folderId}
        {...createMoveAdapter(command)}
      />
    </CorVaneSubMenu>,
  ];
}

/** Buttons for the commands that apply, or that a policy denies. */
export const toActionItems = (...commands: ((MenuAction & { key?: string }) | undefined)[]) =>
  commands.filter(isMenuActionShown).map(
    ({ key, title, disabledTooltip, icon, action }): HeaderActionItem => ({
      key,
      title,
      disabledTooltip,
      icon,
      onClick: () => action?.({}),
    }),
  );

/** Runs `onSuccess` after the command has succeeded; the result stays the command's. */
export function afterSuccess<Args extends unknown[]>(
  action: ((...args: Args) => Promise<CommandResult>) | undefined,
  onSuccess: (() => void) | undefined,
) {
  if (!action) return undefined;
  return async (...args: Args) => {
    const result = await action(...args);
    if (result.isSuccess) onSuccess?.();
    return result;
  };
}
