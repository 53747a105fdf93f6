import type { ReactNode } from 'react';
import type { CommandResult } from './commandResult.ts';

/** A command as menus and toolbars show it. Without `action` and `disabledTooltip` it is hidden. */
export interface MenuAction<Params = never> {
  title: string;
  /** Absent when the command doesn't apply. Never rejects. */
  action?: [Params] extends [never]
    ? (params?: object) => Promise<CommandResult>
    : (params: Params) => Promise<CommandResult>;
  /** Why the organisation's policy denies the command; the entry shows disabled. */
  disabledTooltip?: string;
  icon?: ReactNode;
  /** Holds the command's dialogs; the menu's owner renders it once. */
  contextHolder?: ReactNode;
}

export function isMenuActionShown<Command extends { action?: unknown; disabledTooltip?: string }>(
  command: Command | undefined,
): command is Command {
  return Boolean(command?.action || command?.disabledTooltip);
}
