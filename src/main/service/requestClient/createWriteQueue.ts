import { setTimeout as wait } from 'node:timers/promises';
import { type EitherResult, isNotFound, isServiceUnreachable, ok } from 'corvane-err-utils';
import { createKeyedQueue, resendAndCount } from 'corvane-utils';

/** By then a response is hardly on its way any more, and the next write waits no longer. */
const longestTurnMs = 10_000;

/**
 * So soon after a write that was given up, no other one is sent again: without a connection, the attempts
 * for each of many files would add up to minutes.
 */
const outageMs = 1000;

/** How long an account that ends waits for the writes under way. */
const endTimeoutMs = 2000;

/** While a write has its turn, no other one to the same thing is under way. */
export interface Turn {
  readonly hasEnded: boolean;
}

/** Sends the writes to one thing one after another, and again if their response got lost. */
export function createWriteQueue() {
  const queue = createKeyedQueue();
  const responses = new Set<Promise<unknown>>();
  const endTurns = new Set<() => void>();
  let hasEnded = false;
  let givenUpAt = Number.NEGATIVE_INFINITY;

  async function takeTurn(send: (turn: Turn) => Promise<unknown>): Promise<void> {
    const turn = { hasEnded };
    const ended = Promise.withResolvers<void>();
    const end = () => {
      turn.hasEnded = true;
      ended.resolve();
    };
    endTurns.add(end);
    const timer = setTimeout(end, longestTurnMs);
    void Promise.allSettled([send(turn)]).then(end);
    if (!hasEnded) await ended.promise;
    clearTimeout(timer);
    endTurns.delete(end);
  }

  return {
    /** Without targets, the write waits for no other one. */
    enqueue<T>(
      targets: readonly string[],
      write: (turn: Turn) => Promise<EitherResult<T>>,
    ): Promise<EitherResult<T>> {
      if (targets.length === 0) return write({ hasEnded: false });
      const response = Promise.withResolvers<EitherResult<T>>();
      void queue(targets, () =>
        takeTurn((turn) => {
          response.resolve(write(turn));
          return response.promise;
        }),
      );
      responses.add(response.promise);
      return response.promise.finally(() => responses.delete(response.promise));
    },

    /** Only for writes that a second copy leaves as they are. After its turn, it could undo a later one. */
    async resendIfLost<T>(
      write: () => Promise<EitherResult<T>>,
      { turn, isRemoval }: { turn: Turn; isRemoval: boolean },
    ): Promise<EitherResult<T>> {
      const canResend = () => !turn.hasEnded && Date.now() - givenUpAt > outageMs;
      const { result, isRepeated } = await resendAndCount(write, { canResend });
      if (result.isErr() && isServiceUnreachable(result.value)) givenUpAt = Date.now();
      // What can't be found by then has been removed the first time. Nobody reads such a response.
      const isGone = isRemoval && isRepeated && result.isErr() && isNotFound(result.value);
      return isGone ? (ok() as EitherResult<T>) : result;
    },

    /** Call after each successful request. */
    endOutage(): void {
      givenUpAt = Number.NEGATIVE_INFINITY;
    },

    /** Sends at once what still waits for its turn. */
    async dispose(): Promise<void> {
      hasEnded = true;
      for (const endTurn of endTurns) endTurn();
      const timeout = wait(endTimeoutMs, undefined, { ref: false });
      await Promise.race([Promise.allSettled(responses), timeout]);
    },
  };
}
