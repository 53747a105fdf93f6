import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createWriteQueue } from './createWriteQueue.ts';

const lost = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Lost' });
const notFound = err({ code: 'folder.notFound', reason: 'Gone' });
const isRemoval = true;
const turn = { hasEnded: false };

let writes: ReturnType<typeof createWriteQueue>;
beforeEach(() => {
  writes = createWriteQueue();
});

it.each(['it takes too long', 'the account ends'])(
  'lets a slow write hold up only those to the same thing, until %s',
  async (end) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const slow = Promise.withResolvers<EitherResult<undefined>>();
    const sent: string[] = [];
    const send = (name: string, targets: string[], response?: typeof slow.promise) =>
      writes.enqueue(targets, (turn) =>
        writes.resendIfLost(
          () => {
            sent.push(name);
            return response ?? Promise.resolve(ok());
          },
          { turn, isRemoval },
        ),
      );
    const first = send('slow', ['a', 'b'], slow.promise);
    const waiting = [send('second', ['b']), send('third', ['b', 'c'])];
    await Promise.all([send('other', ['d']), send('free', [])]);
    expect(sent).toEqual(['free', 'slow', 'other']);

    const ended = end === 'the account ends' ? writes.dispose() : vi.runAllTimers();
    await Promise.all(waiting);
    // It would undo the others by now.
    slow.resolve(lost);
    expect(await first).toBe(lost);
    await ended;
    expect(sent.slice(3)).toEqual(['second', 'third']);
  },
);

it('takes what a repeated removal no longer finds for removed, but nothing else', async () => {
  const responding = (...responses: EitherResult<undefined>[]) =>
    vi.fn(async () => responses.shift() ?? ok());
  const removal = { turn, isRemoval };
  expect(await writes.resendIfLost(responding(lost, notFound), removal)).toEqual(ok());
  expect(await writes.resendIfLost(responding(notFound), removal)).toBe(notFound);
  const renaming = responding(lost, notFound);
  expect(await writes.resendIfLost(renaming, { turn, isRemoval: false })).toBe(notFound);
});

it('sends nothing again that began before a sleep', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const write = vi.fn(async () => {
    vi.setSystemTime(Date.now() + 3_600_000);
    return lost;
  });
  expect(await writes.resendIfLost(write, { turn, isRemoval })).toBe(lost);
  expect(write).toHaveBeenCalledOnce();
});
