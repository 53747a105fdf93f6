/** A promise together with what settles it. */
export interface ControlledPromise<T> {
  promise: Promise<T>;
  /** Settles the promise with a value, or with what a pending one becomes, and waits for that. */
  resolve: (value: T | PromiseLike<T>) => Promise<void>;
  /** Fails the promise, and fails in the same way itself. */
  reject: (reason: unknown) => Promise<void>;
}

/** Creates a promise that its owner settles from outside. */
export function createControlledPromise<T>(): ControlledPromise<T> {
  const { promise, resolve, reject } = Promise.withResolvers<T>();
  const untilSettled = async () => {
    await promise;
  };
  return {
    promise,
    resolve: (value) => {
      resolve(value);
      return untilSettled();
    },
    reject: (reason) => {
      reject(reason);
      return untilSettled();
    },
  };
}
