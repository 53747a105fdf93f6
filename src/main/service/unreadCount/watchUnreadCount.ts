/*
 * Keeps one inbox count per running account and reports their sum whenever one is set or removed.
 * Events and the initial account list both lead to a refresh, which asks the account for its
 * folders.
 */
import { coalesce } from 'corvane-utils';
import type { Services } from '../../appStartup/services.ts';

const inboxId = '2';

/** Reports the number of unread mails in the inboxes of all running accounts, now and on each change. */
export function watchUnreadCount(
  { accounts, events }: Pick<Services, 'accounts' | 'events'>,
  onChange: (count: number) => void,
): void {
  const counts = new Map<string, number>();
  const refreshes = new Map<string, () => Promise<void>>();
  const report = () => onChange(counts.values().reduce((sum, count) => sum + count, 0));

  async function count(accountId: string): Promise<void> {
    const instance = await accounts.getInstance(accountId);
    if (!instance?.isOk()) return;
    const { requestClient, lifecycleSignal } = instance.value;
    const navigation = await requestClient.request('NavigateGetMailNavData', {
      queryFolder: '1',
      queryTag: '0',
      queryPop: '0',
      queryStack: '0',
    });
    // The account may have stopped during the request. A count stored after the abort would stay
    // in the sum, as no listener would remove it.
    if (navigation.isErr() || lifecycleSignal.aborted) return;
    // One listener per run is enough: the entry disappears on abort, so a restarted account
    // registers again on its new signal.
    if (!counts.has(accountId)) {
      lifecycleSignal.addEventListener('abort', () => {
        counts.delete(accountId);
        report();
      });
    }
    counts.set(accountId, navigation.value.folders?.find(({ id }) => id === inboxId)?.unread ?? 0);
    report();
  }

  /** Counting reads all folders, and a synchronisation can change thousands of them. */
  function refresh(accountId: string): void {
    // Calls can only be merged if they share the same coalesced function, hence one is kept for
    // each account.
    const run = refreshes.get(accountId) ?? coalesce(() => count(accountId));
    refreshes.set(accountId, run);
    void run();
  }

  events.on('accountStarted', ({ accountId }) => refresh(accountId));
  events.on('folderCountsChanged', refresh);
  for (const { accountId } of accounts.listAccountInfos()) refresh(accountId);
}
