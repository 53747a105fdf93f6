import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isNotFound,
  isServiceUnreachable,
  ok,
} from 'corvane-err-utils';
import { createKeyedQueue, resendAndCount, waitUpTo } from 'corvane-utils';

/** By then a response is hardly on its way any more, and the next write waits no longer. */
const longestTurnMs = 10_000;

/**
 * So soon after a write that was given up, no other one is sent again: without a connection, the attempts
 * for each of many files would add up to minutes.
 */
const outageMs = 1000;

/** How long an account that ends waits for its writes: in their order first, then all at once. */
const endTimeoutMs = 1000;

/** While a write has its turn, no other one to the same thing is under way. */
export interface Turn {
  readonly hasEnded: boolean;
  /** Whether the service may have handled the write before. */
  isRepeated: boolean;
}

/** The gateway may say so by its status alone. */
const isGoneAtService = (error: BasicError) =>
  isNotFound(error) || error.code === GlobalErrCode.REQUEST_NOT_FOUND_ERROR;

/** A turn without a limit, unless the next write waits for its end. */
function createTurn() {
  const ended = Promise.withResolvers<void>();
  const turn = { hasEnded: false, isRepeated: false };
  let isLong = false;
  let isAwaited = false;
  function end(): void {
    turn.hasEnded = true;
    ended.resolve();
  }
  const endIfInTheWay = () => {
    if (isLong && isAwaited) end();
  };
  return {
    end,
    noteNext(): void {
      isAwaited = true;
      endIfInTheWay();
    },
    async take(send: (turn: Turn) => Promise<unknown>): Promise<void> {
      const timer = setTimeout(() => {
        isLong = true;
        endIfInTheWay();
      }, longestTurnMs);
      void Promise.allSettled([send(turn)]).then(end);
      await ended.promise;
      clearTimeout(timer);
    },
  };
}

/** Sends the writes to one thing one after another, and again if their response got lost. */
export function createWriteQueue() {
  const queue = createKeyedQueue();
  const responses = new Set<Promise<unknown>>();
  const turns = new Set<ReturnType<typeof createTurn>>();
  const latestTurns = new Map<string, ReturnType<typeof createTurn>>();
  let givenUpAt = Number.NEGATIVE_INFINITY;

  function noteResponse<T>(response: Promise<T>): Promise<T> {
    responses.add(response);
    return response.finally(() => responses.delete(response));
  }

  async function waitForResponses(): Promise<void> {
    await waitUpTo(endTimeoutMs, Promise.allSettled(responses));
  }

  return {
    /** Without targets, the write waits for no other one. */
    enqueue<T>(
      targets: readonly string[],
      write: (turn: Turn) => Promise<EitherResult<T>>,
    ): Promise<EitherResult<T>> {
      if (targets.length === 0) return noteResponse(write({ hasEnded: false, isRepeated: false }));
      const turn = createTurn();
      turns.add(turn);
      for (const target of new Set(targets)) {
        latestTurns.get(target)?.noteNext();
        latestTurns.set(target, turn);
      }
      const response = Promise.withResolvers<EitherResult<T>>();
      void queue(targets, async () => {
        await turn.take((taken) => {
          response.resolve(write(taken));
          return response.promise;
        });
        turns.delete(turn);
        for (const target of targets) {
          if (latestTurns.get(target) === turn) latestTurns.delete(target);
        }
      });
      return noteResponse(response.promise);
    },

    /** Only for writes that a second copy leaves as they are. After its turn, it could undo a later one. */
    async resendIfLost<T>(
      write: () => Promise<EitherResult<T>>,
      { turn, isRemoval }: { turn: Turn; isRemoval: boolean },
    ): Promise<EitherResult<T>> {
      const canResend = () => !turn.hasEnded && Date.now() - givenUpAt > outageMs;
      const { result, isRepeated } = await resendAndCount(write, { canResend });
      if (result.isErr() && isServiceUnreachable(result.value)) givenUpAt = Date.now();
      turn.isRepeated ||= isRepeated;
      // What can't be found by then has been removed the first time. Nobody reads such a response.
      const isDone =
        isRemoval && turn.isRepeated && result.isErr() && isGoneAtService(result.value);
      return isDone ? (ok() as EitherResult<T>) : result;
    },

    /** Call after each successful request. */
    endOutage(): void {
      givenUpAt = Number.NEGATIVE_INFINITY;
    },

    /** Sends what still waits for its turn, the latest at last. */
    async dispose(): Promise<void> {
      await waitForResponses();
      for (const turn of turns) turn.end();
      await waitForResponses();
    },
  };
}
