import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createWriteQueue, type Turn } from './createWriteQueue.ts';

const lost = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Lost' });
const notFound = err({ code: 'folder.notFound', reason: 'Gone' });
const gateway404 = err({ code: GlobalErrCode.REQUEST_NOT_FOUND_ERROR, reason: 'Gone' });
const isRemoval = true;

let writes: ReturnType<typeof createWriteQueue>;
let turn: Turn;
beforeEach(() => {
  writes = createWriteQueue();
  turn = { hasEnded: false, isRepeated: false };
});

/** Lets the tests run the clock. */
function holdTimers(): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
}

it.each(['it takes too long', 'the account ends'])(
  'lets a slow write hold up only those to the same thing, until %s',
  async (end) => {
    holdTimers();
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

    const ended = end === 'the account ends' && writes.dispose();
    vi.runAllTimers();
    await Promise.all(waiting);
    // It would undo the others by now.
    slow.resolve(lost);
    expect(await first).toBe(lost);
    await ended;
    expect(sent.slice(3)).toEqual(['second', 'third']);
  },
);

it('sends a slow write again if nothing has followed it', async () => {
  holdTimers();
  const slow = Promise.withResolvers<EitherResult<undefined>>();
  const started = Promise.withResolvers<void>();
  const write = vi.fn(async (): Promise<EitherResult<undefined>> => ok());
  write.mockImplementationOnce(() => {
    started.resolve();
    return slow.promise;
  });
  const response = writes.enqueue(['a'], (turn) => writes.resendIfLost(write, { turn, isRemoval }));
  await started.promise;
  vi.runAllTimers();
  slow.resolve(lost);
  expect(await response).toEqual(ok());
  expect(write).toHaveBeenCalledTimes(2);
});

it('keeps the order of writes when the account ends', async () => {
  const arrived: string[] = [];
  const send = (name: string, delayMs: number) =>
    writes.enqueue(['a'], async () => {
      await new Promise((resolve) => setTimeout(resolve, delayMs));
      arrived.push(name);
      return ok();
    });
  void send('on', 0);
  void send('off', 20);
  void send('on again', 0);
  await writes.dispose();
  expect(arrived).toEqual(['on', 'off', 'on again']);
});

it('waits for writes without a target when the account ends', async () => {
  const arrived: string[] = [];
  void writes.enqueue([], async () => {
    await new Promise((resolve) => setTimeout(resolve, 20));
    arrived.push('mail');
    return ok();
  });
  await writes.dispose();
  expect(arrived).toEqual(['mail']);
});

it('takes what a repeated removal no longer finds for removed, but nothing else', async () => {
  const responding = (...responses: EitherResult<undefined>[]) =>
    vi.fn(async () => responses.shift() ?? ok());
  const removal = { turn, isRemoval };
  expect(await writes.resendIfLost(responding(notFound), removal)).toBe(notFound);
  expect(await writes.resendIfLost(responding(lost, notFound), removal)).toEqual(ok());
  expect(await writes.resendIfLost(responding(lost, gateway404), removal)).toEqual(ok());
  // After a renewal of the access token, the same write begins anew.
  expect(await writes.resendIfLost(responding(notFound), removal)).toEqual(ok());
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
