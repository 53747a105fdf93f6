/** Timers stand still while the computer sleeps. So a longer wait looks at the clock in between. */
const longestPartMs = 60_000;

/** Calls back once after a wait of any length; the response cancels it. */
export function startTimer(callback: () => void, waitMs: number): () => void {
  let timer: ReturnType<typeof setTimeout>;
  function wait(restMs: number) {
    const startedAt = Date.now();
    const partMs = Math.min(restMs, longestPartMs);
    timer = setTimeout(() => {
      const leftMs = restMs - Math.max(partMs, Date.now() - startedAt);
      if (leftMs > 0) wait(leftMs);
      else callback();
    }, partMs);
  }
  wait(waitMs);
  return () => clearTimeout(timer);
}
