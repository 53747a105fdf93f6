/**
 * Creates an object when it is first requested, and hands out that one from then on. This client
 * uses `createSingletonCachePromiseFn`.
 */
export function createObjWithCache<T>(creator: () => { value: T; dispose?: () => void }): {
  createObj: () => T;
  /** Disposes what the object uses; the object itself stays. */
  dispose: () => void;
} {
  let created: { value: T; dispose?: () => void } | undefined;
  return {
    createObj: () => {
      if (!created?.value) created = creator();
      return created.value;
    },
    dispose: () => created?.dispose?.(),
  };
}
