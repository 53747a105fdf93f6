/*
 * Checks the detection with made-up navigators and styles, next to the values that the real
 * browser gives.
 */
import { expect, test } from 'vitest';
import { detectPlatform, env, takeTimeZones, testSupport } from './env.ts';

// Android names Linux as its platform, so only the user agent keeps it from being a desktop.
test('tells desktops, tablets and phones apart', () => {
  const android = detectPlatform({ platform: 'Linux armv8l', userAgent: 'Mozilla (Android 14)' });
  expect(android).toMatchObject({ isLinux: true, isDesktop: false, isPhone: true });
  const iPad = detectPlatform({ platform: 'iPad', userAgent: 'Mozilla (iPad)' });
  expect(iPad).toMatchObject({ isTablet: true, isIOS: true, isPhone: false });
});

test('finds the prefix for animations', () => {
  expect(env.Support).toMatchObject({ Animation: true, CSSPrefix: '-webkit-', JSPrefix: 'webkit' });
  // Only prefixed properties count, so the plain `animation` finds nothing.
  expect(testSupport({ animation: '' })).toMatchObject({ Animation: false, CSSPrefix: '' });
});

test('takes the time zones out of the start-up record', () => {
  const startUp = { timezones: [{ value: 'Asia/Tokyo', name: 'Tokyo' }] };
  expect(takeTimeZones(startUp).TIMEZONE_MAP.get('Asia/Tokyo')).toMatchObject({ name: 'Tokyo' });
  // The list is moved, not copied: the record loses its key.
  expect(startUp).toEqual({});
  expect(takeTimeZones(undefined).TIMEZONE_LIST).toEqual([]);
});
