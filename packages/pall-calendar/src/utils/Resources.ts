import type { Accessors } from './accessors.ts';

/** Stands for the absence of a resource. */
export const NONE = {};

/** Splits a time grid into one set of columns per resource. */
export function Resources<E>(
  resources: readonly object[] | undefined,
  accessors: Pick<Accessors<E>, 'resource' | 'resourceId'>,
) {
  return {
    map<Result>(fn: (entry: [id: unknown, resource?: object], index: number) => Result): Result[] {
      if (!resources) return [fn([NONE, undefined], 0)];
      return resources.map((resource, index) =>
        fn([accessors.resourceId(resource), resource], index),
      );
    },
    groupEvents(events: readonly E[]): Map<unknown, readonly E[]> {
      if (!resources) return new Map([[NONE, events]]);
      return Map.groupBy(events, (event) => accessors.resource(event) || NONE);
    },
  };
}

export type ResourceGrouping<E> = ReturnType<typeof Resources<E>>;
