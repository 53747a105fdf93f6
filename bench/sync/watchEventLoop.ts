/*
 * Measures how long a piece of async work keeps the event loop from turning, by the clock and by
 * the thread's CPU time. `longestDelay` puts both into one figure.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { duration, type Figure } from '../support/figure.ts';

/**
 * Counts this thread alone, so workers don't add to it.
 */
function threadCpuMs(): number {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
}

export async function watchEventLoop(work: () => Promise<unknown>) {
  const delays = monitorEventLoopDelay({ resolution: 1 });
  const startedAt = performance.now();
  let longestCpuMs = 0;
  let lastCpuMs = threadCpuMs();
  // A blocked loop holds back this timer too, so the next tick sees the CPU time of the whole
  // turn: after 30 ms of computing, the difference is about 30.
  using _sampler = setInterval(() => {
    const cpuMs = threadCpuMs();
    longestCpuMs = Math.max(longestCpuMs, cpuMs - lastCpuMs);
    lastCpuMs = cpuMs;
  }, 1);
  delays.enable();
  await work();
  delays.disable();
  return { totalMs: performance.now() - startedAt, longestMs: delays.max / 1e6, longestCpuMs };
}

/** The CPU time tells the client's own work from waiting for a busy machine or disk. */
export function longestDelay(
  phase: string,
  { longestMs, longestCpuMs }: Awaited<ReturnType<typeof watchEventLoop>>,
): Figure {
  // A delay of 80 ms with 5 ms of CPU was mostly waiting. Only the delay has an aim.
  const figure = duration(`longest event loop delay ${phase}`, longestMs, 50);
  return { ...figure, value: `${figure.value}; most CPU in a turn: ${longestCpuMs.toFixed(0)} ms` };
}
