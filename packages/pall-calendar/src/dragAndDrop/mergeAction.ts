const batchDelayMs = 10;

let timer: ReturnType<typeof setTimeout> | undefined;
let batch: { priority: number; deliver(): void }[] = [];

/** Delivers calls that arrive close together as one batch, those with an action first. */
export function mergeAction<Action>(action: Action, callback: (action: Action) => void): void {
  clearTimeout(timer);
  batch.push({ priority: action ? 1 : 0, deliver: () => callback(action) });
  timer = setTimeout(() => {
    // A call made by a callback belongs to the next batch.
    const entries = batch.sort((a, b) => b.priority - a.priority);
    batch = [];
    for (const { deliver } of entries) deliver();
  }, batchDelayMs);
}
