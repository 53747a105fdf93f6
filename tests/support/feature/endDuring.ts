import type { RequestKey } from 'corvane-interface';
import { expect } from 'vitest';
import type { TestBackend } from '../browser/index.ts';

/** Ends the client while the service has a request, which it then handles for nobody. */
export async function endDuring(
  { backend: { control }, close }: { backend: TestBackend; close: () => void },
  request: RequestKey,
  send: () => Promise<unknown>,
): Promise<void> {
  await control.hold({ request });
  // The scripts of a page under test go on, and must not get the response either.
  await control.failNext({ request, failure: 'gatewayTimeout' });
  await send();
  await expect.poll(async () => (await control.countRequests({}))[request]).toBe(1);
  close();
  await control.release({ request });
}
