import { observable } from 'corvane-utils';

export interface TextStreamOptions {
  /** All three in milliseconds. */
  defaultDelay: number;
  minDelay: number;
  maxDelay: number;
  /** How far a delay may differ from the one before, relative to it. */
  maxChangeRatio: number;
}

export interface TextStreamState {
  /** The whole text received so far. */
  target: string;
  /** How much of it is shown. */
  position: number;
  /** Milliseconds until the next step. */
  delay: number;
  receivedTime: number;
  /** When all of `target` should be shown. */
  predictedEndTime: number;
}

const shortestRemainingMs = 100;

const countRemaining = ({ target, position }: TextStreamState) =>
  Math.max(0, target.length - position);

function getIdealDelay(state: TextStreamState): number {
  const remainingMs = Math.max(shortestRemainingMs, state.predictedEndTime - Date.now());
  return remainingMs / countRemaining(state);
}

/** How long to wait for the next step, so that the text keeps pace with the stream. */
export function calculateDynamicDelay(state: TextStreamState, options: TextStreamOptions): number {
  if (countRemaining(state) === 0) return state.delay;
  const { minDelay, maxDelay, maxChangeRatio } = options;
  const upperBound = Math.min(maxDelay, state.delay * (1 + maxChangeRatio));
  const lowerBound = Math.max(minDelay, state.delay * (1 - maxChangeRatio));
  return Math.round(Math.max(lowerBound, Math.min(upperBound, getIdealDelay(state))));
}

/** Starts afresh, or goes on from the shown text if the target continues it. */
export function createInitialState(
  target: string,
  current: string | undefined,
  last: TextStreamState | undefined,
  { defaultDelay }: TextStreamOptions,
): TextStreamState {
  const now = Date.now();
  if (current === undefined || !target.startsWith(current)) {
    const position = moveToBoundary(target, 0, 1);
    const predictedEndTime = now + (target.length - position) * defaultDelay;
    return { target, position, delay: defaultDelay, receivedTime: now, predictedEndTime };
  }
  // The next piece is expected after as long as this one took.
  const expectedMs = last ? now - last.receivedTime : defaultDelay * target.length;
  return {
    target,
    position: current.length,
    delay: last?.delay || defaultDelay,
    receivedTime: now,
    predictedEndTime: now + expectedMs,
  };
}

const segmenter = new Intl.Segmenter();

/** Moves on by a number of code units, and then to the end of the character that they end in. */
function moveToBoundary(text: string, position: number, count: number): number {
  if (position + count >= text.length) return text.length;
  // A character longer than this is no character that people write.
  const nearby = text.slice(position, position + count + 40);
  const next = segmenter.segment(nearby).containing(count);
  if (!next || next.index === count) return position + count;
  return position + next.index + next.segment.length;
}

/** Timers are late in a busy or hidden window, so a step covers the time that has really passed. */
function takeStep(
  state: TextStreamState,
  passedMs: number,
  options: TextStreamOptions,
): TextStreamState {
  const count = Math.max(1, Math.round(passedMs / getIdealDelay(state)));
  return {
    ...state,
    position: moveToBoundary(state.target, state.position, count),
    delay: calculateDynamicDelay(state, options),
  };
}

/** Reveals a growing text step by step, at the pace at which it arrives. */
export function createTextStreamController(options: TextStreamOptions) {
  const published = observable({ content: '', isStreaming: false });
  let state: TextStreamState | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isDisposed = false;

  function publish(next: TextStreamState) {
    state = next;
    const content = next.target.slice(0, next.position);
    const isStreaming = countRemaining(next) > 0;
    const shown = published.getValue();
    if (shown.content !== content || shown.isStreaming !== isStreaming) {
      published.setValue({ content, isStreaming });
    }
  }

  function schedule(next: TextStreamState) {
    publish(next);
    clearTimeout(timer);
    if (countRemaining(next) === 0) return;
    const startedAt = Date.now();
    timer = setTimeout(() => {
      if (!isDisposed && state) schedule(takeStep(state, Date.now() - startedAt, options));
    }, next.delay);
  }

  return {
    ...published,
    startStreaming(target: string) {
      if (isDisposed) return;
      const { content, isStreaming } = published.getValue();
      const current = isStreaming || content !== '' ? content : undefined;
      schedule(createInitialState(target, current, state, options));
    },
    /** Shows the rest at once. */
    stopStreaming() {
      clearTimeout(timer);
      if (state) publish({ ...state, position: state.target.length });
    },
    dispose() {
      isDisposed = true;
      clearTimeout(timer);
    },
  };
}
