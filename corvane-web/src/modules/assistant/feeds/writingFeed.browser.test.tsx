import { sampleEmail as email } from 'corvane-testing/browser';
import { type RenderFeatureOptions, renderFeature } from 'corvane-testing/feature';
import { t } from 'i18next';
import { expect, it, vi } from 'vitest';
import type { AiPower } from '#web/service/assistant/index.ts';
import { describeAssistantError } from '../streams/assistantErrors.ts';
import { useAccountAiPower } from './useAccountAiPower.ts';

const path = '/rpc/v2/sse/assistant/write';

async function connect(options?: RenderFeatureOptions) {
  let aiPower: AiPower | undefined;
  function Probe() {
    aiPower = useAccountAiPower();
    return null;
  }
  const { backend } = await renderFeature(<Probe />, options);
  const isOff = options?.features?.enableAiWriting === false;
  await vi.waitFor(() => expect(aiPower === undefined).toBe(isOff));
  const compose = (prompt = 'Ask a supplier for a quote by Friday') => {
    if (!aiPower) throw new Error('The assistant is off.');
    return aiPower.compose({ prompt });
  };
  return { backend, compose, getAiPower: () => aiPower };
}

const settle = (feed: ReturnType<AiPower['compose']>) =>
  vi.waitFor(() => {
    const value = feed.getValue();
    if (value.isGenerating) throw new Error('The answer still grows.');
    return value;
  });

it('reveals the answer while it arrives, and words the next one differently', async () => {
  const { backend, compose } = await connect();
  await backend.control.planAnswer({ email, content: 'One two three four', fault: 'stall' });
  const unfinished = compose();
  const half = { shownText: 'One two t', isGenerating: true };
  await vi.waitFor(() => expect(unfinished.getValue()).toMatchObject(half));
  unfinished.stop();

  const feed = compose();
  const shown: string[] = [];
  feed.subscribe(() => shown.push(feed.getValue().shownText));
  const { answer, shownText, error, displayPrompt } = await settle(feed);
  expect(displayPrompt).toBe('Ask a supplier for a quote by Friday');
  expect(answer).toMatch(/^Hello,\n\n.*a quote.*Friday/s);
  expect(shownText).toBe(answer);
  expect(error).toBeUndefined();
  expect(new Set(shown).size).toBeGreaterThan(1);
  for (const text of shown) expect(answer.startsWith(text)).toBe(true);
  expect((await settle(compose())).answer).not.toBe(answer);
});

it('stops at once, and ends the request', async () => {
  const { backend, compose } = await connect();
  await backend.control.planAnswer({ email, content: 'One two three four', fault: 'stall' });
  const feed = compose();
  await vi.waitFor(() => expect(feed.getValue().answer).toBe('One two t'));
  feed.stop();
  expect(feed.getValue()).toMatchObject({ shownText: 'One two t', isGenerating: false });
  expect(feed.getValue().error).toBeUndefined();
});

const half = 'Half of the answer';
it.each([
  ['a cut stream', { content: `${half}${half}`, fault: 'hangUp' }, /interrupted/],
  ['a failure of the service', { content: `${half}${half}`, fault: 'failure' }, /being updated/],
  ['an empty answer', { content: ' ' }, /had no answer/],
  ['an expired sign-in', { status: 401 }, /sign-in has expired/],
  ['too many requests', { status: 429 }, /Wait a minute/],
] as const)('explains %s, and keeps what has arrived', async (_name, failure, text) => {
  const { backend, compose } = await connect();
  if ('status' in failure) await backend.control.failNext({ request: path, failure });
  else await backend.control.planAnswer({ email, ...failure });
  const { answer, error } = await settle(compose());
  expect(error && describeAssistantError(error, t).text).toMatch(text);
  expect(answer.trim()).toBe('fault' in failure ? half : '');
});

it('sends nothing without consent, and is absent where the service has no assistant', async () => {
  const confirmBeforeAi = async () => ({ isConfirmed: false });
  const { backend, compose } = await connect({ features: { confirmBeforeAi } });
  expect((await settle(compose())).error?.code).toBe('ai:declined');
  expect((await backend.control.countRequests({}))[path]).toBeUndefined();
  const { getAiPower } = await connect({ features: { enableAiWriting: false } });
  expect(getAiPower()).toBeUndefined();
});
