/** Resolves like the promise, or to undefined if that takes longer. */
export async function waitUpTo<T>(longestMs: number, promise: Promise<T>): Promise<T | undefined> {
  const late = Promise.withResolvers<undefined>();
  const timer = setTimeout(() => late.resolve(undefined), longestMs);
  return Promise.race([promise, late.promise]).finally(() => clearTimeout(timer));
}
