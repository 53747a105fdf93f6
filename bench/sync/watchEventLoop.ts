import { monitorEventLoopDelay } from 'node:perf_hooks';

export async function watchEventLoop(work: () => Promise<unknown>) {
  const delays = monitorEventLoopDelay({ resolution: 1 });
  const startedAt = performance.now();
  delays.enable();
  await work();
  delays.disable();
  return { totalMs: performance.now() - startedAt, longestMs: delays.max / 1e6 };
}
