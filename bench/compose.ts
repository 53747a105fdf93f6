import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleEmail, seedSignedInProfile } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { startDevService } from '../dev-service/index.ts';
import { buildForThisRun } from '../scripts/buildApplication.ts';
import { startApplication } from '../tests/e2e/support/startApplication.ts';
import { startDisplay } from '../tests/e2e/support/startDisplay.ts';
import { measureFields } from './compose/fields.ts';
import { measureOpening } from './compose/opening.ts';
import type { Figure } from './support/figure.ts';

export const name = 'Writing mail';

/** Each starts and ends in the mail tab. Opening comes first, since it measures a first time. */
const measurements: ((page: Page) => Promise<Figure[]>)[] = [measureOpening, measureFields];

export async function run(): Promise<Figure[]> {
  await buildForThisRun();
  const display = await startDisplay();
  const home = await mkdtemp(join(tmpdir(), 'bench-compose-'));
  const service = await startDevService({ dataDirectory: join(home, 'service') });
  await seedSignedInProfile(service, join(home, '.config/corvane-desktop'), [sampleEmail]);
  const application = startApplication({
    home,
    display: display.name,
    environment: {
      CORVANE_DEV_SERVICE_URL: service.url,
      NODE_EXTRA_CA_CERTS: service.certificateFile,
    },
  });
  try {
    const page = await application.page('index');
    await page.locator('[data-mail-id]').first().waitFor();
    const figures: Figure[] = [];
    for (const measure of measurements) figures.push(...(await measure(page)));
    return figures;
  } finally {
    await application.quit();
    await service.stop();
    await display.stop();
    await rm(home, { recursive: true, force: true });
  }
}
