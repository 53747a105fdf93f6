import type { MenuAction } from './menuAction.ts';

/** The `onSelect` of a folder picker that runs a command with the chosen folder. */
export function createMoveAdapter({ action }: MenuAction<{ destFolderId: string }>) {
  return (choice: unknown): void => {
    if (typeof choice === 'string') void action?.({ destFolderId: choice });
  };
}

/** The `onSelect` of a tag picker in multiple mode that adds the chosen tags. */
export function createAddTagsAdapter({ action }: MenuAction<{ addTagIdList: readonly string[] }>) {
  return (choice: string | readonly string[]): void => {
    if (typeof choice !== 'string' && choice.length > 0) void action?.({ addTagIdList: choice });
  };
}
