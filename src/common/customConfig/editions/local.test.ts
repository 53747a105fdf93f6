/*
 * Checks that the recorder, the survey script and the survey style, as a freshly started
 * development service serves them, hash to the SHA-384 values in the edition. Only the path of
 * each address is used, on the origin of the service just started.
 */
import { createHash } from 'node:crypto';
import { expect, it, onTestFinished } from 'vitest';
import { startDevService } from '../../../../dev-service/index.ts';
import { edition } from './local.ts';

it('knows the digests of the files that the development service offers to pages', async () => {
  const { recorder, surveys } = edition.telemetry ?? {};
  const { url, stop } = await startDevService();
  onTestFinished(stop);
  for (const file of [recorder, surveys?.script, surveys?.style]) {
    const response = await fetch(url + new URL(file?.url ?? '').pathname);
    const digest = createHash('sha384')
      .update(await response.bytes())
      .digest('base64');
    expect(file?.integrity).toBe(`sha384-${digest}`);
  }
});
