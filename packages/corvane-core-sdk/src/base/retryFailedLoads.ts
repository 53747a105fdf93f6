type Retry = () => unknown;

/** Of the models whose latest load failed because the service couldn't be reached. */
const retries = new Map<object, Retry>();

export const retryWhenReachable = (model: object, retry: Retry) => void retries.set(model, retry);

export const forgetRetry = (model: object) => void retries.delete(model);

/**
 * Loads again what could not be loaded while the service was out of reach. To be called when an
 * account's connection returns; what belongs to an account that is still offline fails once more.
 */
export function retryFailedLoads(): void {
  const due = [...retries.values()];
  retries.clear();
  for (const retry of due) retry();
}
