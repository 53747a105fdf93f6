import type { DesktopAccountInfo } from '#web/hooks/host/index.ts';
import { watchUser } from '#web/utils/userInput.ts';
import { resolvePrimaryAccountId } from './accountRules.ts';

/**
 * Chooses the primary account. A change of it rebuilds the whole window. So unless the user has asked
 * for it, it waits while there is unsaved work, or while the user is busy with the present account.
 */
export function createPrimaryChoice(hasUnsavedWork: () => boolean) {
  /** Was primary until it could no longer be used, and is again as soon as it can. */
  let replacedId: string | undefined;
  let isWaiting = false;
  /** Whether the user has done nothing yet since the present account became primary. */
  let isUntouched = watchUser();

  return {
    /** Whether the present account only stays until the user has finished something. */
    isWaiting: () => isWaiting,
    /** The user has chosen an account. */
    forgetReplaced() {
      replacedId = undefined;
    },
    choose({
      accounts,
      preferredId,
      currentId,
    }: {
      accounts: readonly DesktopAccountInfo[];
      /** The stored choice. */
      preferredId: string | undefined;
      currentId: string | undefined;
    }): string | undefined {
      const statusOf = (id?: string) => accounts.find(({ accountId }) => accountId === id)?.status;
      const wasReplaced = statusOf(replacedId) === 'ready';
      const chosenId = resolvePrimaryAccountId(accounts, wasReplaced ? replacedId : preferredId);
      const isUnasked = chosenId !== currentId && chosenId !== preferredId;
      // Who has just saved or sent something goes on with something else.
      const isGoingOn = isWaiting || (chosenId !== undefined && !isUntouched());
      const isInUse = () => hasUnsavedWork() || (isGoingOn && document.hasFocus());
      isWaiting = isUnasked && statusOf(currentId) !== undefined && isInUse();
      if (isWaiting) return currentId;
      if (chosenId !== currentId) isUntouched = watchUser();
      const lastId = currentId ?? preferredId;
      const isLastUnusable = (statusOf(lastId) ?? 'ready') !== 'ready';
      if (isUnasked && isLastUnusable) replacedId = lastId;
      return chosenId;
    },
  };
}
