import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { sampleEmail, seedSignedInProfile } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { type DevService, startDevService } from '../../dev-service/index.ts';
import { buildForThisRun } from '../../scripts/buildApplication.ts';
import { startApplication } from '../../tests/e2e/support/startApplication.ts';
import { startDisplay } from '../../tests/e2e/support/startDisplay.ts';

export interface BenchDesktop {
  service: DevService;
  home: string;
  display: string;
  /**
   * Starts the built client, signed in, and quits it after `measure`. With `settleMs`, the requests
   * and prefetches of the start are over before anything is measured. Looking for its page takes
   * processor time from a starting client, so a start that is timed is left alone for `aloneMs`.
   */
  inClient<Result>(
    measure: (page: Page) => Promise<Result>,
    settleMs?: number,
    aloneMs?: number,
    variables?: Readonly<Record<string, string>>,
  ): Promise<Result>;
}

/** Provides a display, a home directory and a service for as long as `use` runs. */
export async function withDesktop<Result>(
  use: (desktop: BenchDesktop) => Promise<Result>,
): Promise<Result> {
  await buildForThisRun();
  const display = await startDisplay();
  const home = await mkdtemp(join(tmpdir(), 'bench-'));
  const service = await startDevService({ dataDirectory: join(home, 'service') });
  const environment = {
    CORVANE_DEV_SERVICE_URL: service.url,
    NODE_EXTRA_CA_CERTS: service.certificateFile,
  };
  let signingIn: Promise<unknown> | undefined;

  const inClient: BenchDesktop['inClient'] = async (
    measure,
    settleMs = 0,
    aloneMs = 0,
    variables = {},
  ) => {
    // Not earlier, so that the profile sees what the benchmark has put into the service.
    signingIn ??= seedSignedInProfile(service, join(home, '.config/corvane-desktop-local'), [
      sampleEmail,
    ]);
    await signingIn;
    const application = startApplication({
      home,
      display: display.name,
      environment: { ...environment, ...variables },
    });
    try {
      await wait(aloneMs);
      const page = await application.page('index');
      await page.locator('[data-mail-id]').first().waitFor({ timeout: 120_000 });
      await page.waitForTimeout(settleMs);
      return await measure(page);
    } finally {
      await application.quit();
    }
  };

  try {
    return await use({ service, home, display: display.name, inClient });
  } finally {
    await service.stop();
    await display.stop();
    await rm(home, { recursive: true, force: true, maxRetries: 10 });
  }
}
