import { readSingleParameter, writeQuery } from './tabQuery.ts';
import type { TabRoute } from './tabTypes.ts';

export type QueryState<Field extends string> = Partial<Record<Field, string>>;

/** The route of a module that has one closable tab and keeps its state in the query. */
export function createQueryStateRoute<const Field extends string>(
  fields: readonly Field[],
): TabRoute<object, QueryState<Field>> {
  function collect(read: (field: Field) => string | undefined) {
    const state: QueryState<Field> = {};
    for (const field of fields) {
      const value = read(field);
      if (value !== undefined) state[field] = value;
    }
    return state;
  }
  return {
    serialize: (_props, state) => ({ search: writeQuery(collect((field) => state[field])) }),
    deserializeState: ({ search }) => collect((field) => readSingleParameter(search, field)),
    generateKey: () => 'main',
    canClose: true,
  };
}
