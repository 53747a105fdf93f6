/** The longest wait of the runtime's own timers; a longer one would end at once. */
const longestWaitMs = 2 ** 31 - 1;

/** Calls back once after a wait of any length; the response cancels it. */
export function startTimer(callback: () => void, waitMs: number): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = (restMs: number) => {
    const partMs = Math.min(restMs, longestWaitMs);
    timer = setTimeout(() => (restMs > partMs ? wait(restMs - partMs) : callback()), partMs);
  };
  wait(waitMs);
  return () => clearTimeout(timer);
}
