/**
 * Wraps a promise so that its result can be refused later; the work behind it isn't stopped.
 */
export interface CancellablePromise<Value = unknown> {
  /** After `cancel`, it rejects as soon as the inner promise has settled. */
  promise: Promise<Value>;
  cancel(): void;
}

export type Cancellation = { isCanceled: boolean } & ({ value: unknown } | { error: unknown });

export function cancellablePromise<Value>(inner: Promise<Value>): CancellablePromise<Value> {
  // Read when the inner promise settles, so a later `cancel` changes nothing.
  let isCanceled = false;
  const promise = new Promise<Value>((resolve, reject) => {
    inner.then(
      (value) => (isCanceled ? reject({ isCanceled, value }) : resolve(value)),
      (error) => reject({ isCanceled, error }),
    );
  });
  return {
    promise,
    cancel() {
      isCanceled = true;
    },
  };
}
