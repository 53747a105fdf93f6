import type { CoreSDK } from '#web/hooks/host/index.ts';

export type TabStatus = Record<string, { pinned: boolean }>;
export type PinnedStatusChange = { moduleType: string; pinned: boolean };
export type TabPinnedStatusApi = ReturnType<typeof createTabPinnedStatusApi>;

/** The modules that can be pinned. The tab of a pinned module opens at every start. */
const defaultTabConfig: TabStatus = {
  calendar: { pinned: true },
  people: { pinned: true },
  group: { pinned: false },
  drive: { pinned: false },
};

export const transformTabStatus = {
  stringify: (status: TabStatus): string => JSON.stringify(status),
  parse(text: string): TabStatus | undefined {
    try {
      const status: unknown = JSON.parse(text);
      return isTabStatus(status) ? status : undefined;
    } catch (error) {
      console.error('Failed to parse tab configuration:', error);
      return undefined;
    }
  },
};

function isTabStatus(value: unknown): value is TabStatus {
  return (
    typeof value === 'object' &&
    value !== null &&
    Object.values(value).every((entry) => typeof entry?.pinned === 'boolean')
  );
}

export function createTabPinnedStatusApi({ initialTabStatus }: { initialTabStatus?: TabStatus }) {
  let status = { ...defaultTabConfig, ...initialTabStatus };
  const observers = new Set<(change: PinnedStatusChange) => void>();

  return {
    getTabStatus: (): TabStatus => status,
    getPinnedStatus: (): Record<string, boolean> =>
      Object.fromEntries(Object.entries(status).map(([type, { pinned }]) => [type, pinned])),
    setPinnedStatus(moduleType: string, pinned: boolean): void {
      status = { ...status, [moduleType]: { pinned } };
      for (const observer of observers) observer({ moduleType, pinned });
    },
    /** Returns an unsubscribe function. */
    onPinnedStatusChange(observer: (change: PinnedStatusChange) => void): () => void {
      observers.add(observer);
      return () => void observers.delete(observer);
    },
  };
}

/** Resolves to the store only if pinning is switched on for the account. */
export async function getTabPinnedStatusApi({
  settingSDK,
  initialTabStatus,
}: {
  settingSDK: Pick<CoreSDK['settingsSDK'], 'grayConfig'>;
  initialTabStatus?: TabStatus;
}): Promise<TabPinnedStatusApi | undefined> {
  const switches = await settingSDK.grayConfig.get();
  if (switches.isErr() || switches.value.gray_enable_pin_tab !== 'true') return undefined;
  return createTabPinnedStatusApi({ initialTabStatus });
}
