export interface Debounced {
  (): void;
  cancel(): void;
}

/** Calls the function once the calls have stopped for so long. */
export function debounce(fn: () => void, waitMs: number): Debounced {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => clearTimeout(timer);
  const debounced = () => {
    cancel();
    timer = setTimeout(fn, waitMs);
  };
  return Object.assign(debounced, { cancel });
}
