/*
 * Tests the helpers that need no page. The text codec is compared with Node's `Buffer` for valid
 * input, and with bytes worked out by hand for input that is neither Base64 nor UTF-8. Promises
 * and feedback calls are checked for what they reject with as well as for their results.
 */
import { expect, test, vi } from 'vitest';
import { apiCreator } from './apiCreator.ts';
import { cancellablePromise } from './cancellablePromise.ts';
import { isTransparent, isWhite } from './colors.ts';
import { getT } from './getT.ts';
import {
  b64ToUint6,
  base64DecToArr,
  base64EncArr,
  strToUTF8Arr,
  UTF8ArrToStr,
  uint6ToB64,
} from './textCodec.ts';
import { classnames, isEqual, uniqBy } from './values.ts';

// The first pair is equal because the lengths agree and each element of the first list occurs in
// the second. Nested objects compare by identity, so two empty ones differ. With `a` and `b` both
// undefined the key counts agree, and only the check for the key itself tells them apart.
test.each([
  [[1, 1, 2], [1, 2, 2], true],
  [[1], [1, 1], false],
  [{ a: 1, b: 2 }, { b: 2, a: 1 }, true],
  [{ a: {} }, { a: {} }, false],
  [{ a: undefined }, { b: undefined }, false],
  [[], {}, false],
  [null, {}, false],
  ['1', 1, false],
])('compares %j with %j', (first, second, isSame) => {
  expect(isEqual(first, second)).toBe(isSame);
});

test('joins class names, and drops repeated elements', () => {
  // `c` is dropped for its falsy 0, while "d e" passes through as one text.
  expect(classnames('a', { b: true, c: 0 }, '', null, undefined, 'd e')).toBe('a b d e');
  const [first, second, third] = [{ id: 1 }, { id: 2 }, { id: 1 }];
  expect(uniqBy([first, second, third], 'id')).toEqual([first, second]);
  // What isn't an array comes back as it is.
  expect(uniqBy('text', 'id')).toBe('text');
});

test('encodes bytes as Base64 does everywhere', () => {
  // Lengths 0 to 3 cover each padding: "a" ends in two signs, "ab" in one and "abc" in none. The
  // long text adds characters of three and four bytes.
  for (const text of ['', 'a', 'ab', 'abc', 'Berth 12 → 14, 码头 🚢']) {
    const buffer = Buffer.from(text);
    expect(base64EncArr(buffer)).toBe(buffer.toString('base64'));
    expect(base64DecToArr(buffer.toString('base64'))).toEqual(new Uint8Array(buffer));
    expect(strToUTF8Arr(text)).toEqual(new Uint8Array(buffer));
    expect(UTF8ArrToStr(buffer)).toBe(text);
  }
});

test('decodes also what is no Base64 and no UTF-8', () => {
  expect([...base64DecToArr('YW\r\nJj')]).toEqual([...Buffer.from('abc')]);
  // Only "YQ" is left after the foreign characters are dropped. It holds one byte, 97, and the
  // block size of 4 adds three zeros.
  expect([...base64DecToArr('-_YQ==', 4)]).toEqual([97, 0, 0, 0]);
  // A lone character still gives a byte: its six bits, 63, move up by two, which makes 252.
  expect([...base64DecToArr('/')]).toEqual([0b11111100]);
  expect([b64ToUint6('-'), b64ToUint6('+'), uint6ToB64(64), uint6ToB64(63)]).toEqual([
    0,
    62,
    'A',
    '/',
  ]);
  // Half a pair is written as three bytes of its own, where `TextEncoder` would put the
  // replacement character.
  expect([...strToUTF8Arr('\ud83d')]).toEqual([0xed, 0xa0, 0xbd]);
  // 0x80 and 0xfe can't begin a character, and 0xe2 needs two more bytes but has one, so each byte
  // is read by itself.
  expect(UTF8ArrToStr(Uint8Array.of(0x80, 0xfe, 0x61, 0xe2, 0x82))).toBe('\x80\xfea\xe2\x82');
  // The four bytes would make 0x1fffff, which is above the highest code point 0x10ffff, so they
  // become four characters.
  expect(UTF8ArrToStr(Uint8Array.of(0xf7, 0xbf, 0xbf, 0xbf))).toHaveLength(4);
});

test('a cancelled promise rejects with what it would have returned', async () => {
  const waiting = cancellablePromise(Promise.resolve(1));
  // The inner promise is already resolved, but its callbacks haven't run yet, so cancelling still
  // takes effect.
  waiting.cancel();
  await expect(waiting.promise).rejects.toEqual({ isCanceled: true, value: 1 });
  await expect(cancellablePromise(Promise.resolve(1)).promise).resolves.toBe(1);
  // A failure without `cancel` is wrapped too, so a caller finds the reason under `error`.
  await expect(cancellablePromise(Promise.reject('no')).promise).rejects.toEqual({
    isCanceled: false,
    error: 'no',
  });
});

test('tests colors', () => {
  const colors = ['#fff', 'white', 'rgba(255, 255, 255, 0.5)', '#fffffe', ''];
  // Half-transparent white counts, as the alpha is set to 1 before comparing. The empty text is
  // turned down before it is parsed.
  expect(colors.map(isWhite)).toEqual([true, true, true, false, false]);
  expect(['transparent', '#fff0', '#fff', ''].map(isTransparent)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test('translates into the languages of the kit, by either form of their names', () => {
  // "en-US" is found under "en", and "fr", which has no texts, ends at the default "zh-CN".
  const locales = ['en-US', 'en_US', 'zh_CN', 'zh-TW', 'zh_HK', 'ja', 'fr'];
  expect(locales.map((locale) => getT(locale)('close'))).toEqual([
    'Close',
    'Close',
    '关闭',
    '關閉',
    '關閉',
    '閉じる',
    '关闭',
  ]);
  expect(getT('ja')).toBe(getT('ja'));
});

test('sends feedback, or says that it can’t', async () => {
  const send = vi.fn(async () => 'sent');
  expect(await apiCreator(send).commitFeedbackData({ stars: 5 })).toBe('sent');
  expect(send).toHaveBeenCalledWith({ type: 'commitFeedbackData', data: { stars: 5 } });

  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const text = '[Feedback ERROR]Cannot get config data. Please init sendMsg';
  await expect(apiCreator().getFeedbackDataById()).rejects.toBe(text);
  // The first text is logged when the functions are created, the second when one is called.
  expect(log.mock.calls).toEqual([['[Feedback ERROR]Please init sendMsg'], [text]]);
  log.mockRestore();
});
