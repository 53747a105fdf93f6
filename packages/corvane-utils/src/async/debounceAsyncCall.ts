/** Lets all who call while a call is under way share that call. Nothing outlives it. */
export function debounceAsyncCall<T>({ asyncFn }: { asyncFn: () => Promise<T> }): () => Promise<T> {
  let inFlight: Promise<T> | undefined;
  return () => {
    inFlight ??= asyncFn().finally(() => {
      inFlight = undefined;
    });
    return inFlight;
  };
}
