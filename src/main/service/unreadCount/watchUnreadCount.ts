import type { Services } from '../../appStartup/services.ts';

const inboxId = '2';

/** Reports the number of unread mails in the inboxes of all running accounts, now and on each change. */
export function watchUnreadCount(
  { accounts, events }: Pick<Services, 'accounts' | 'events'>,
  onChange: (count: number) => void,
): void {
  const counts = new Map<string, number>();
  const latestRequests = new Map<string, symbol>();
  const report = () => onChange(counts.values().reduce((sum, count) => sum + count, 0));

  async function refresh(accountId: string): Promise<void> {
    const request = Symbol();
    latestRequests.set(accountId, request);
    const instance = await accounts.getInstance(accountId);
    if (!instance?.isOk()) return;
    const { requestClient, lifecycleSignal } = instance.value;
    const navigation = await requestClient.request('NavigateGetMailNavData', {
      queryFolder: '1',
      queryTag: '0',
      queryPop: '0',
      queryStack: '0',
    });
    if (navigation.isErr() || lifecycleSignal.aborted || latestRequests.get(accountId) !== request)
      return;
    if (!counts.has(accountId)) {
      lifecycleSignal.addEventListener('abort', () => {
        counts.delete(accountId);
        report();
      });
    }
    counts.set(accountId, navigation.value.folders?.find(({ id }) => id === inboxId)?.unread ?? 0);
    report();
  }

  events.on('accountStarted', ({ accountId }) => void refresh(accountId));
  events.on('folderCountsChanged', (accountId) => void refresh(accountId));
  for (const { accountId } of accounts.listAccountInfos()) void refresh(accountId);
}
