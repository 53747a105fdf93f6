import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createBody } from './createBody.ts';
import { createRandom } from './random.ts';
import { createSession, runSession } from './runSession.ts';
import { startWriting } from './startWriting.ts';

let browser: Awaited<ReturnType<typeof startWriting>>;
beforeAll(async () => {
  // Otherwise the bundler would mix development code into the page.
  vi.stubEnv('NODE_ENV', 'production');
  browser = await startWriting();
});
afterAll(() => browser[Symbol.asyncDispose]());

const seeds = (from: number, count: number) => Array.from({ length: count }, (_, at) => from + at);

it('opens and sends any body with its text, order and parts', async () => {
  const page = await browser.newPage();
  for (const seed of seeds(1, 30)) {
    const blocks = createBody(createRandom(seed), 3);
    const failure = await runSession(page, { blocks, steps: [{ kind: 'reopen' }] });
    expect(failure?.report, `seed ${seed}: ${failure?.problem}`).toBeUndefined();
  }
});

it('loses, doubles and moves nothing while somebody writes', async () => {
  const page = await browser.newPage();
  for (const seed of seeds(1, 6)) {
    const failure = await runSession(page, createSession(seed, 25));
    expect(failure?.report, `seed ${seed}: ${failure?.problem}`).toBeUndefined();
  }
});

it('keeps lines that are dropped beside themselves', async () => {
  const page = await browser.newPage();
  const failure = await runSession(page, {
    blocks: ['<div>one two</div><div>three four</div>'],
    steps: [
      { kind: 'select', from: 0.2, to: 0.6 },
      { kind: 'drag', to: 0.8 },
    ],
  });
  expect(failure?.report).toBeUndefined();
});
