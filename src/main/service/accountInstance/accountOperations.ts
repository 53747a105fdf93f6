import { accountKey } from '../storage/index.ts';

/**
 * Runs an operation after all earlier ones of the same account have settled, and returns its
 * outcome.
 */
export type RunAccountOperation = <T>(email: string, operation: () => Promise<T>) => Promise<T>;

/** Makes a chain of operations for each account; different accounts do not wait for each other. */
export function createAccountOperations(): RunAccountOperation {
  const tails = new Map<string, Promise<unknown>>();

  return (email, operation) => {
    const key = accountKey(email);
    const outcome = (tails.get(key) ?? Promise.resolve()).then(operation);
    const tail = outcome
      .catch(() => undefined) // Its caller hears of the failure; the next operation runs anyway.
      .then(() => {
        if (tails.get(key) === tail) tails.delete(key);
      });
    tails.set(key, tail);
    return outcome;
  };
}
