/*
 * Feeds hand-written, NUL-terminated messages to a pipe over in-memory streams, to show that
 * neither a throwing listener nor a message split between two chunks loses anything.
 */
import { PassThrough } from 'node:stream';
import { expect, it, vi } from 'vitest';
import { DebuggingPipe } from './debuggingPipe.ts';

it('delivers every message although a listener throws', async () => {
  const input = new PassThrough();
  const { browser } = new DebuggingPipe(input, new PassThrough());
  const failures: unknown[] = [];
  const noteFailure = (error: unknown) => failures.push(error);
  process.on('unhandledRejection', noteFailure);
  const received: string[] = [];
  browser.on('Target.targetDestroyed', () => {
    throw new Error('a faulty listener');
  });
  browser.on('Target.targetDestroyed', ({ targetId }) => received.push(targetId));
  // The session numbers its calls from 1, which is the id that the response below has to carry.
  const version = browser.send('Browser.getVersion');

  const message = (targetId: string) =>
    `{"method":"Target.targetDestroyed","params":{"targetId":"${targetId}"}}\0`;
  const response = '{"id":1,"result":{"product":"test"}}\0';
  // Each event takes 64 characters with its NUL, so a cut at 90 falls 26 characters into the
  // second.
  const text = message('one') + message('two') + response;
  // Cut inside the second message.
  input.write(text.slice(0, 90));
  input.write(text.slice(90));

  expect(await version).toEqual({ product: 'test' });
  expect(received).toEqual(['one', 'two']);
  // The listener throws once per event, and Node reports the rejections later than the messages
  // arrive.
  await vi.waitFor(() => expect(failures).toHaveLength(2));
  process.off('unhandledRejection', noteFailure);
});
