/*
 * Checks that one bad field or an unsuitable payload yields the full defaults, and that the gap
 * falls as density rises.
 */
import { expect, it } from 'vitest';
import { getWatermarkGap, parsePayloadToConfig } from './index.ts';

const defaults = {
  density: 5,
  rotation: 0,
  showName: true,
  showEmployeeId: true,
  showDepartment: true,
  showTime: true,
  customText: '',
  showEmail: true,
  showMobilePhone: true,
};

it.each([
  ['{"customText":"Internal","density":7.5,"other":1}', { customText: 'Internal', density: 7.5 }],
  ['', {}],
  ['[]', {}],
  ['null', {}],
  ['{"density":11,"showName":false}', {}],
  ['{"rotation":-46,"showName":false}', {}],
  ['{"showName":"false","customText":"Internal"}', {}],
])('reads the watermark setting %s', (payload, given) => {
  expect(parsePayloadToConfig(payload)).toEqual({ ...defaults, ...given });
});

// The gap for 2.5 is 170 - floor(37.5) = 133; -3 and 12 are clamped to 0 and 10, and NaN gets 85.
it.each([
  [0, 170],
  [2.5, 133],
  [5, 95],
  [10, 20],
  [-3, 170],
  [12, 20],
  [Number.NaN, 85],
])('leaves for the density %s a gap of %s', (density, gap) => {
  expect(getWatermarkGap(density)).toBe(gap);
});
