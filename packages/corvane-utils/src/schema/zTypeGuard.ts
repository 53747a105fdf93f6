import type { ZodType } from 'zod';
import type { ZodMiniType } from 'zod/mini';

/** Makes a type test of a schema; fields that the schema does not name are allowed. */
export function zTypeGuard<T>(schema: ZodType<T> | ZodMiniType<T>): (value: unknown) => value is T {
  return (value): value is T => schema.safeParse(value).success;
}
