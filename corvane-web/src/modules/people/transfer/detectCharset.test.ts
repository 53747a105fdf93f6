/*
 * Checks the charset chosen for given bytes and a system language.
 */
import { expect, it } from 'vitest';
import { detectCharset } from './detectCharset.ts';

it.each([
  ['Zo\xc3\xab', 'zh-CN', 'utf-8'],
  ['\xff\xfeZ\0', 'en', 'utf-16le'],
  ['\xfe\xff\0Z', 'en', 'utf-16be'],
  ['J\xf6rg Wei\xdf, Se\xf1or N\xfa\xf1ez', 'en-GB', 'windows-1252'],
  ['name,\xc0\xee\xc4\xc8', 'en-GB', 'gb18030'],
  ['name,\xc0\xee\xc4\xc8', 'zh-CN', 'gb18030'],
  ['\xc8\xe2\xe0\xed', 'ru-RU', 'windows-1251'],
])('takes the bytes %j on a system in %s for %s', async (bytes, language, charset) => {
  // Each character stands for one byte: `\xf6` becomes the single byte 0xf6, not its two-byte
  // UTF-8 form.
  const file = new Blob([Uint8Array.from(bytes, (byte) => byte.charCodeAt(0))]);
  expect(await detectCharset(file, language)).toBe(charset);
});
