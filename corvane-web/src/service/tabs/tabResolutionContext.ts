import type { NewMailDefaults } from 'corvane-core-sdk';
import type { CoreSDK } from '#web/hooks/host/coreSDK.tsx';

/** What a tab configuration may use to rebuild its props, such as a compose model, from a URL. */
export type TabResolutionContext = ReturnType<typeof createTabResolutionContext>;

/** The account may start later. A stored tab that needs it waits for that. */
export class AccountNotRunningError extends Error {}

/**
 * Without an account id, the members use the default account. They throw for an account that isn't
 * running, and its tab is then left out.
 */
export function createTabResolutionContext(getCoreSdk: (accountId?: string) => CoreSDK) {
  return {
    getCoreSdk,
    getCalendarSDK: (accountId?: string) => getCoreSdk(accountId).calendarSDK,
    getNewMailComposeRM: ({
      accountId,
      defaults,
    }: {
      accountId?: string;
      defaults?: NewMailDefaults;
    }) => getCoreSdk(accountId).mailSDK.createComposeNewMailRM(defaults),
    getDraftMailComposeRM: ({
      draftMailId,
      accountId,
    }: {
      draftMailId: string;
      accountId?: string;
    }) => getCoreSdk(accountId).mailSDK.createComposeDraftMailRM(draftMailId),
  };
}
