/*
 * Checks that the guard answers with a plain boolean and tolerates extra fields like age.
 */
import { expect, it } from 'vitest';
import { z } from 'zod';
import { zTypeGuard } from './index.ts';

it('tests a value by a schema', () => {
  const isPerson = zTypeGuard(z.object({ name: z.string() }));
  expect([{ name: 'Ann', age: 1 }, { name: 1 }, null].map(isPerson)).toEqual([true, false, false]);
});
