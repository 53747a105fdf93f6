import { expect, it } from 'vitest';
import { readOptionsScrollMetrics } from './scrollMetrics.ts';

it.each([
  { scrollHeight: 3000, scrollTop: 9999, height: 30, top: 270 },
  { scrollHeight: 30_000, scrollTop: -5, height: 24, top: 0 },
  { scrollHeight: 300, scrollTop: 0, height: 0, top: 0 },
])('sizes the thumb for $scrollHeight px of options', ({ height, top, ...list }) => {
  expect(readOptionsScrollMetrics({ clientHeight: 300, ...list })).toMatchObject({ height, top });
});
