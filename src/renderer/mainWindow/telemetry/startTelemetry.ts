/*
 * Waits for the start, asks for the page's telemetry settings and installs the telemetry built
 * from them, or disables it.
 */
import { disableTelemetry, installTelemetry } from '#web/service/tracking/index.ts';
import { norvo } from '../../norvo.ts';
import type { MainWindowRuntime } from '../createMainWindowRuntime.ts';

/** Loads the page's tracker once `started` resolves, unless this edition reports nothing. */
export async function startTelemetry(
  runtime: MainWindowRuntime,
  started: Promise<void>,
): Promise<void> {
  await started;
  // A failed request counts as no settings, so it disables telemetry instead of rejecting.
  const settings = await norvo.telemetry.getPageSettings().catch(() => undefined);
  if (!settings) return disableTelemetry();
  const { createPageTelemetry } = await import('./createPageTelemetry.ts');
  installTelemetry(await createPageTelemetry(settings, runtime));
}
