import type { Page } from 'playwright-core';

/** Returns a function that reads the CPU time of the page's main thread so far, in milliseconds. */
export async function watchMainThreadCpu(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  // Unlike a clock, these ticks don't count while other processes have the core.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return (metrics.find((metric) => metric.name === 'TaskDuration')?.value ?? Number.NaN) * 1000;
  };
}
