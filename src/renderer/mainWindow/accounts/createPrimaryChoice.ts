import type { DesktopAccountInfo } from '#web/hooks/host/index.ts';
import { watchUser } from '#web/utils/userInput.ts';
import { resolvePrimaryAccountId } from './accountRules.ts';

const replacedKey = 'replaced-primary-account';

/**
 * Chooses the primary account. A change of it rebuilds the whole window. So unless the user has asked
 * for it, it waits while there is unsaved work, or while the user is busy with the present account.
 */
export function createPrimaryChoice(hasUnsavedWork: () => boolean) {
  /**
   * Was primary until it could no longer be used, and is again as soon as it can. That may take a
   * restart, and its substitute is stored as the primary account meanwhile.
   */
  let replacedId = localStorage.getItem(replacedKey) ?? undefined;
  let isWaiting = false;
  /** Whether the user has done nothing yet since the present account became primary. */
  let isUntouched = watchUser();

  function rememberReplaced(accountId: string | undefined): void {
    if (accountId === replacedId) return;
    replacedId = accountId;
    if (accountId) localStorage.setItem(replacedKey, accountId);
    else localStorage.removeItem(replacedKey);
  }

  return {
    /** Whether the present account only stays until the user has finished something. */
    isWaiting: () => isWaiting,
    /** The user has chosen an account. */
    forgetReplaced: () => rememberReplaced(undefined),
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
      if (statusOf(replacedId) === undefined) rememberReplaced(undefined);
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
      if (isUnasked && isLastUnusable) rememberReplaced(replacedId ?? lastId);
      return chosenId;
    },
  };
}
