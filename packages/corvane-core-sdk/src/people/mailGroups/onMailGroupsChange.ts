import { joinSubscriptions } from 'corvane-utils';
import type { PeopleDeps } from '../peopleDeps.ts';

/**
 * Listens for created groups, and for changes of settings or membership, any of which can add a
 * group to a list or remove it. Returns an unsubscribe function.
 */
export function onMailGroupsChange(
  { createdMailGroupCount, globalEventBus }: PeopleDeps,
  listener: () => void,
): () => void {
  return joinSubscriptions(
    createdMailGroupCount.subscribe(listener),
    globalEventBus.on('MailGroupInfoUpdate', ({ displayName, isMember }) => {
      if (displayName !== undefined || isMember !== undefined) listener();
    }),
  );
}
