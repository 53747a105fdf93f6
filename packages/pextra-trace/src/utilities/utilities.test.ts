/*
 * Tests the helpers that describe pages, elements and errors, and those that take private text out
 * of records. They run without a page, and plain objects stand for elements. The tables pin down
 * edge cases as pairs of input and result, and "Lisbon" marks what comes from the user's data.
 */
import { expect, it } from 'vitest';
import { cutUrlQueries, keepFixedWords, removePrivateText } from '../removePrivateText.ts';
import { getCssPath } from './getCssPath.ts';
import { getCommonInfo, getPageTag } from './pageInfo.ts';
import { filterUrlQuery, toQueryString } from './queries.ts';
import { parseErrorEvent, randomDigits } from './toErrorInfo.ts';

// With no ignored keys the text comes back untouched, even unsorted. An ignored key that does not
// occur still switches on sorting, joining of equal keys and cutting. The question mark stays when
// no pair is left.
it.each([
  ['b=2&a=1', [], 'b=2&a=1'],
  ['b=2&a=1', ['x'], 'a=1&b=2'],
  ['/p?b=2&x=9&a=1', ['x'], '/p?a=1&b=2'],
  ['/p?a=&b', ['x'], '/p?a&b'],
  ['/p?a=1&a=2', ['x'], '/p?a=1,2'],
  ['/p?x=1', ['x'], '/p?'],
  ['a?b=1?c=2', ['x'], 'a?b=1'],
  ['a=b+c', ['x'], 'a=b c'],
  ['https://a.example/', ['x'], 'https://a.example/'],
  [`a=${'1'.repeat(600)}`, ['x'], `a=${'1'.repeat(512)}`],
])('filters the query of %s', (address, ignored, expected) => {
  expect(filterUrlQuery(address, ignored)).toBe(expected);
});

it('writes queries, also with half a character at the cut', () => {
  expect(toQueryString({ b: 'x y', a: 1 })).toBe('b=x%20y&a=1');
  expect(toQueryString({ b: 'x y' }, true)).toBe('b=x%2520y');
  // The cut at 512 keeps 511 digits and the first half of the emoji. That half becomes U+FFFD,
  // which takes nine characters as "%EF%BF%BD"; the 2 is for "a=".
  expect(toQueryString({ a: `${'1'.repeat(511)}😀` })).toHaveLength(2 + 511 + 9);
});

it('describes elements, and nothing of a page outside of one', () => {
  const body = { tagName: 'BODY' };
  const element = { tagName: 'DIV', id: 'm', className: 'a  b', parentNode: body };
  expect(getCssPath(element, 2)).toBe('body > div#m.a..b');
  expect(getCssPath(element, 1)).toBe('div#m.a..b');
  // Depth 0 counts on to -1 and below, so it never meets the 1 that ends the climb.
  expect(getCssPath(element)).toBe('body > div#m.a..b');
  expect([getCommonInfo([], {}), getPageTag()]).toEqual([{}, {}]);
});

it('reads errors of every kind', () => {
  expect(parseErrorEvent('text')).toMatchObject({ msg: 'text', file: '' });
  expect(parseErrorEvent(null)).toEqual({});
  const error = new TypeError('no');
  expect(parseErrorEvent({ message: 'm', filename: 'f', lineno: 3, error })).toMatchObject({
    msg: 'm',
    file: 'f',
    lineno: 3,
    errType: 'TypeError',
    stack1: expect.stringMatching(/^at /),
  });
  expect(randomDigits(8)).toMatch(/^[\da-f]{8}$/);
});

// A quotation mark, a digit or a colon ends the fixed words. A dot within a word, as in
// "Lisbon.pdf", marks a value and drops that word with all that follows, while a dot before a
// space only ends a sentence.
it.each([
  ['Folder Lisbon not found', 'Folder Lisbon not found'],
  ["ENOENT: no such file, open '/home/ann/Lisbon.pdf'", 'ENOENT'],
  ['Failed to read mail 12 Lisbon', 'Failed to read mail'],
  [`Unexpected token 'L', "Lisbon" is not valid JSON`, 'Unexpected token'],
  ['Failed to get “Lisbon”', 'Failed to get'],
  ['No mailbox for ann.lee@x.example. Sorry', 'No mailbox for'],
  ['No access to Lisbon.pdf, or none now', 'No access to'],
  ['No access to Lisbon2.pdf', 'No access to'],
  ['It is gone. Please reload.', 'It is gone. Please reload.'],
])('keeps the words before any value of %s', (text, expected) => {
  expect(keepFixedWords(text)).toBe(expected);
});

it('takes out of a record what the user wrote or read', () => {
  const cut = cutUrlQueries(`at https://a.example/it's(1)?q=a,(b)'Lisbon#x, (app://b/c#/Lisbon)`);
  // The comma and the bracket after an address belong to the sentence and stay; the same marks
  // within the query go with it.
  expect(cut).toBe(`at https://a.example/it's(1), (app://b/c)`);
  const record = removePrivateText({
    type: 'error',
    uid: 'ann@a.example',
    url: 'https://a.example/#/search/Lisbon',
    title: 'Lisbon',
    hash: '#Lisbon',
    query: '?Lisbon',
    referrer: 'https://a.example/Lisbon',
    message: 'Cannot read "Lisbon"',
    p1: 'https://a.example/assets/main.js',
    p4: 'Error: Lisbon\n  at f (https://a.example/assets/main.js:1:2)\n  at /home/Lisbon/b.js:3:4',
  });
  // Searching the whole record as text also finds the word in a field that the next check doesn't
  // name.
  expect(JSON.stringify(record)).not.toContain('Lisbon');
  expect(record).toMatchObject({
    uid: 'ann@a.example',
    message: 'Cannot read',
    p1: 'main.js',
    p4: 'at f (main.js:1:2)\nat b.js:3:4',
  });
});
