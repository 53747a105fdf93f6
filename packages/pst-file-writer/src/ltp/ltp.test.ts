/*
 * Tries the string, table and property encoders at their edges: the last value that is accepted
 * and the first that is refused. Invalid input has to come back as an error result with a fitting
 * reason, and layouts are compared as exact offsets or bytes.
 */
import { describe, expect, it } from 'vitest';
import { encodeInlineValue, type InlineProperty } from './inlineValue.ts';
import { property } from './property.ts';
import { encodeUnicodePropertyContext } from './propertyContext.ts';
import { toStorableLine, validatePstUnicodeStringEncoding } from './pstString.ts';
import { encodePstTable } from './tableContext.ts';
import { createTableLayout, layoutColumns } from './tableLayout.ts';

describe('texts', () => {
  // 1789 code units and the terminating NUL fill 3580 bytes exactly. A broken pair counts only
  // before the first NUL, so of the two mixed texts one reports the NUL and the other the lone
  // half.
  it.each([
    ['', 'ok'],
    ['x'.repeat(1789), 'ok'],
    ['😀'.repeat(894), 'ok'],
    ['x'.repeat(1790), 'PtypString value exceeds one 3580-byte HN allocation'],
    ['a\0\ud83d', 'PtypString value must not contain an embedded NUL'],
    ['\ud83dA\0', 'PtypString value must contain well-formed UTF-16'],
    ['\ude00', 'PtypString value must contain well-formed UTF-16'],
    ['end \ud83d', 'PtypString value must contain well-formed UTF-16'],
  ])('%j: %s', (text, response) => {
    const result = validatePstUnicodeStringEncoding(text);
    expect(result.isErr() ? result.value.reason : 'ok').toBe(response);
  });

  it('are fixed and cut without halving a character', () => {
    expect(toStorableLine('a\0b\ud83d', 9)).toBe('ab\ufffd');
    expect(toStorableLine('abc😀', 4)).toBe('abc');
  });
});

describe('tables', () => {
  it('place the widest cells first', () => {
    const columns = layoutColumns([
      { propertyId: 0x3001, type: 'unicode' },
      { propertyId: 0x0e07, type: 'integer32' },
      { propertyId: 0x0e06, type: 'time' },
      { propertyId: 0x0e1b, type: 'boolean' },
    ]);
    // The results are in order of property id: the time at 8, the four-byte cells at 16 and 20,
    // the boolean behind them at 24. Existence bits start at 2 because the row's id and version
    // take 0 and 1.
    expect(columns.map(({ offset, existenceBit }) => [offset, existenceBit])).toEqual([
      [8, 2],
      [16, 3],
      [24, 4],
      [20, 5],
    ]);
  });

  it('refuse two rows of one id', () => {
    const row = { rowId: 5, properties: [] };
    // Adding the second row still succeeds; the error comes when the table is finished and its
    // sorted ids are compared with their neighbours.
    expect(encodePstTable(createTableLayout([]), [row, row]).value).toMatchObject({
      code: 'PST_WRITER_INVALID_B_TREE_ON_HEAP',
      reason: expect.stringMatching(/strict order/),
    });
  });
});

it.each<[InlineProperty, number | 'refused']>([
  [{ propertyId: 1, type: 'null' }, 0],
  [{ propertyId: 1, type: 'integer16', value: -32768 }, 0x8000],
  [{ propertyId: 1, type: 'integer16', value: 32768 }, 'refused'],
  [{ propertyId: 1, type: 'integer32', value: -1 }, 0xffffffff],
  [{ propertyId: 1, type: 'integer32', value: 2 ** 31 }, 'refused'],
  [{ propertyId: 1, type: 'integer32', value: 1.5 }, 'refused'],
  [{ propertyId: 1, type: 'errorCode', value: 2 ** 32 - 1 }, 0xffffffff],
  [{ propertyId: 1, type: 'errorCode', value: -1 }, 'refused'],
  [{ propertyId: 1, type: 'floating32', value: 3.4028234663852886e38 }, 0x7f7fffff],
  [{ propertyId: 1, type: 'floating32', value: Number.NaN }, 'refused'],
])('a record holds %j as %s', (short, expected) => {
  const result = encodeInlineValue(short);
  expect(result.isOk() ? result.value : 'refused').toBe(expected);
});

it('a property context holds 447 different properties', () => {
  const properties = (count: number) =>
    Array.from({ length: count }, (_, i) => property.integer32(i, i));
  // 447 records of 8 bytes take 3576 of an allocation's 3580 bytes; one more would need 3584.
  expect(encodeUnicodePropertyContext(properties(447)).isOk()).toBe(true);
  expect(encodeUnicodePropertyContext(properties(448)).isErr()).toBe(true);
  expect(encodeUnicodePropertyContext([...properties(2), ...properties(1)]).isErr()).toBe(true);
});

// The text of 5000 characters is too long for the heap, yet its broken half is found, since
// characters are checked before a place is chosen.
it.each([
  [property.time(1, 2n ** 64n), /PtypTime/],
  [property.time(1, -1n), /PtypTime/],
  [property.unicode(1, 'a\0'), /NUL/],
  [property.unicode(1, `${'x'.repeat(5000)}\ud83d`), /well-formed/],
  [property.boolean(0x10000, true), /Property ID/],
])('a property context refuses an invalid value (%#)', (invalid, reason) => {
  expect(encodeUnicodePropertyContext([invalid]).value).toMatchObject({
    code: 'PST_WRITER_INVALID_PROPERTY_CONTEXT',
    reason: expect.stringMatching(reason),
  });
});

it('an empty property context has a tree without a root', () => {
  // Behind the first 12 bytes stands the tree header: key length 2, value length 6, no index
  // levels and a root id of 0.
  const header = encodeUnicodePropertyContext([]).applyOnOk(({ data }) =>
    Buffer.from(data).toString('hex', 12, 20),
  );
  expect(header.value).toBe('b502060000000000');
});
