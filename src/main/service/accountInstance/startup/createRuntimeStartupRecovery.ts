import { debounceAsyncCall } from 'corvane-utils';

export const RETRY_INTERVAL = 30_000;

/** Repeats a recovery step for as long as it requests it, one run at a time. */
export function createRuntimeStartupRecovery({
  recover,
  retryInterval = RETRY_INTERVAL,
}: {
  /** Returns whether it must run again later. */
  recover: () => Promise<boolean>;
  retryInterval?: number;
}): { retry: () => void; dispose: () => void } {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isDisposed = false;

  const run = debounceAsyncCall({
    asyncFn: async () => {
      if (isDisposed) return;
      clearTimeout(timer);
      const isIncomplete = await recover();
      if (isIncomplete && !isDisposed) timer = setTimeout(run, retryInterval);
    },
  });

  return {
    retry: () => void run(),
    dispose() {
      isDisposed = true;
      clearTimeout(timer);
    },
  };
}
