/*
 * Runs the page's end against a `fetch` that fails for every address but one. A lost response has
 * to reject its own call, while a lost push is reported and leaves the queue working.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { pack, unpack } from './packet.ts';
import { createPageEnd, type ToMain } from './pageEnd.ts';

it('fails the call whose response gets lost, and still delivers the next push', async () => {
  const reported = vi.fn();
  // Runs tasks at once and catches what they throw, as the queue rethrows a lost push's error in a
  // microtask, where nothing else would catch it.
  vi.stubGlobal('queueMicrotask', (task: () => void) => {
    try {
      task();
    } catch (error) {
      reported(error);
    }
  });
  const { json } = pack({ channel: 'news', args: [2] });
  // Must be in place before `createPageEnd`, which binds `fetch` when called.
  vi.stubGlobal('fetch', async (address: string) => {
    if (address !== 'whole') throw new Error('the connection broke');
    return new Response(`${json}\n`);
  });
  onTestFinished(() => void vi.unstubAllGlobals());

  const post = vi.fn<(text: string) => void>();
  const page = createPageEnd({ post, pack, unpack, largestPost: 1000 });
  const response = page.messages.invoke('load');
  const { call } = unpack(post.mock.lastCall?.[0] ?? '', new Uint8Array()) as ToMain;
  page.fetchFrom('broken', call);
  await expect(response).rejects.toThrow('the connection broke');

  const listener = vi.fn();
  page.messages.on('news', listener);
  page.fetchFrom('broken');
  page.fetchFrom('whole');
  await vi.waitFor(() => expect(listener).toHaveBeenCalledWith(2));
  expect(reported).toHaveBeenCalledOnce();
});
