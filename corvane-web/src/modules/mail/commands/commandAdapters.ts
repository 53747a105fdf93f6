import type { EitherResult } from 'corvane-err-utils';
import type { FolderCommand } from './moveCommands.ts';

/** What makes a folder picker run a command with the chosen folder, or with one that it creates. */
export function createMoveAdapter({ action, awaitFolder }: FolderCommand) {
  function onSelect(choice: unknown): void {
    if (typeof choice === 'string') void action?.({ destFolderId: choice });
  }
  function onCreate(creation: Promise<EitherResult<unknown>>) {
    awaitFolder?.(creation);
    return onSelect;
  }
  return { onSelect, onCreate };
}
