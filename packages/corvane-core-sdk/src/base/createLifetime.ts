import type { SdkDeps } from './sdkDeps.ts';

/** Collects the cleanups of one SDK instance. One registered after `dispose` runs at once. */
export function createLifetime(): Pick<SdkDeps, 'isDisposed' | 'onDispose'> & { dispose(): void } {
  const cleanups: (() => void)[] = [];
  let isDisposed = false;
  return {
    isDisposed: () => isDisposed,
    onDispose(cleanup) {
      if (isDisposed) cleanup();
      else cleanups.push(cleanup);
    },
    dispose() {
      isDisposed = true;
      for (const cleanup of cleanups.splice(0)) cleanup();
    },
  };
}
