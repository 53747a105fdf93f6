import type { MenuAction } from './menuAction.ts';

/** The `onSelect` of a folder picker that runs a command with the chosen folder. */
export function createMoveAdapter({ action }: MenuAction<{ destFolderId: string }>) {
  return (choice: unknown): void => {
    if (typeof choice === 'string') void action?.({ destFolderId: choice });
  };
}
