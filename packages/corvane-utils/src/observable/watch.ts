import { joinSubscriptions } from './joinSubscriptions.ts';
import type { ReadonlyObservable } from './observable.ts';

type Sources<Values extends readonly unknown[]> = {
  readonly [Index in keyof Values]: ReadonlyObservable<Values[Index]>;
};

/** Calls back with all current values, at once and after each change, until it is stopped. */
export function watch<Values extends readonly unknown[]>(
  sources: Sources<Values>,
  callback: (values: Values) => void,
): () => void {
  const watched: readonly ReadonlyObservable<unknown>[] = [...sources];
  const report = () => callback(watched.map((source) => source.getValue()) as unknown as Values);

  report();
  return joinSubscriptions(...watched.map((source) => source.subscribe(report)));
}
