import { useObservable } from 'corvane-component';
import { useEffect, useMemo, useState } from 'react';
import type { CommandResult } from '#web/hooks/index.ts';
import type { TargetCommandInput } from '../../commands/menuAction.ts';
import { DeletionQueue } from './DeletionQueue.ts';

export type DeleteTarget = (input: TargetCommandInput) => Promise<CommandResult>;

/**
 * The queue for the Delete key of the list with this key; another list begins with an empty one.
 * `setDeleteTarget` takes the command, which loads after the list.
 */
export function useDeletionQueue(listKey: string, markedId: string | undefined) {
  const [command] = useState(() => ({
    loaded: Promise.withResolvers<void>(),
    deleteTarget: undefined as DeleteTarget | undefined,
  }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each list has its own queue.
  const queue = useMemo(() => {
    async function deleteMarked(input: TargetCommandInput): Promise<boolean> {
      await command.loaded.promise;
      return (await command.deleteTarget?.(input))?.isSuccess ?? false;
    }
    return new DeletionQueue(deleteMarked);
  }, [command, listKey]);
  useEffect(() => queue.show(markedId), [queue, markedId]);

  function setDeleteTarget(deleteTarget: DeleteTarget): void {
    command.deleteTarget = deleteTarget;
    command.loaded.resolve();
  }
  return { queue, isDeleting: useObservable(queue.isDeleting), setDeleteTarget };
}
