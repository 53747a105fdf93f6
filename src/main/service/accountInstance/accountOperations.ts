import { emailKey } from 'corvane-spec';
import { createKeyedQueue } from 'corvane-utils';

/**
 * Runs an operation after all earlier ones of the same account have settled, and returns its
 * outcome.
 */
export type RunAccountOperation = <T>(email: string, operation: () => Promise<T>) => Promise<T>;

/** Makes a chain of operations for each account; different accounts do not wait for each other. */
export function createAccountOperations(): RunAccountOperation {
  const run = createKeyedQueue();
  return (email, operation) => run(emailKey(email), operation);
}
