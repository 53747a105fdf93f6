import { expect, it } from 'vitest';
import { parseServiceMailTrackingConfig } from './mailTracking.ts';

it.each([
  ['{"foreign-track":"1"}', '1'],
  [{ 'foreign-track': '0', other: true }, '0'],
  [{ 'foreign-track': '2' }, undefined],
  ['{"foreign-track"', undefined],
  ['', undefined],
])('reads the tracking switch %j as %j', (value, expected) => {
  const config = parseServiceMailTrackingConfig({ 'x-tervix-mailtrack': value });
  expect(config?.mailTrackingEnableValue).toBe(expected);
});
