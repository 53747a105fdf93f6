import type { ValueOf } from './valueOf.ts';

/** Yes and no as parameters of requests. */
export const NumericBoolean = { True: '1', False: '0' } as const;
export type NumericBoolean = ValueOf<typeof NumericBoolean>;

export function toNumericBoolean(value: boolean | undefined): NumericBoolean {
  return value ? NumericBoolean.True : NumericBoolean.False;
}
