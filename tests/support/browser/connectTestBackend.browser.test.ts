/*
 * Checks that a real request client reaches the test backend, and that failures and outages set
 * there come back as error results.
 */
import { expect, it } from 'vitest';
import { createIpcRequestClient } from '../../../src/renderer/requestClient/index.ts';
import { connectTestBackend, sampleEmail } from './index.ts';

const request = () => createIpcRequestClient(sampleEmail).request('Features', { client: 'web' });

it('serves the real request client, under the controls of the service', async () => {
  const { control } = await connectTestBackend();
  expect((await request()).isOk()).toBe(true);
  // Twenty failures instead of one, so that repeated attempts would fail as well.
  await control.failNext({ request: 'Features', failure: { status: 400 }, times: 20 });
  expect((await request()).isErr()).toBe(true);
});

it('starts each test with a new service, which can stop and return', async () => {
  const backend = await connectTestBackend();
  // `request` creates a new client on each call, so no client outlives the stop.
  await backend.stopService();
  expect((await request()).isErr()).toBe(true);
  await backend.startService();
  expect((await request()).isOk()).toBe(true);
});
