import { disableTelemetry, installTelemetry } from '#web/service/tracking/index.ts';
import { norvo } from '../../norvo.ts';
import type { MainWindowRuntime } from '../createMainWindowRuntime.ts';

/** Some users start with another tab than the mail's, or with an empty folder. */
const latestStartMs = 10_000;

function firstRowsShown(): Promise<void> {
  return new Promise((resolve) => {
    const observer = new PerformanceObserver((list) => {
      if (list.getEntriesByName('mail-list:first-rows').length > 0) finish();
    });
    const timer = setTimeout(finish, latestStartMs);
    function finish(): void {
      clearTimeout(timer);
      observer.disconnect();
      requestIdleCallback(() => resolve(), { timeout: 2000 });
    }
    observer.observe({ type: 'mark', buffered: true });
  });
}

/** Loads the page's tracker once the first mail shows, unless this edition reports nothing. */
export async function startTelemetry(runtime: MainWindowRuntime): Promise<void> {
  await firstRowsShown();
  const settings = await norvo.telemetry.getPageSettings().catch(() => undefined);
  if (!settings) return disableTelemetry();
  const { createPageTelemetry } = await import('./createPageTelemetry.ts');
  installTelemetry(await createPageTelemetry(settings, runtime));
}
