/*
 * Checks the URI helpers through plain input and output, above all where escaping, nesting or odd
 * slashes could change what comes back.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { describe, expect, it } from 'vitest';
import {
  expandEmbeddedJson,
  joinUriPathSegmentsWithEncodePreserveAt,
  normalizeUrl,
  parseUrl,
  resolveUriPathSegmentsWithDecode,
} from './index.ts';

describe('path segments', () => {
  it('come back as they were written', () => {
    // A slash within a segment must be escaped or it would cut the segment in two, and the percent
    // sign of `100%40` becomes `%25`, or decoding would yield `100@`.
    const segments = ['@ann@firm.example', 'a/b', '100%40', '李 安'];
    const path = joinUriPathSegmentsWithEncodePreserveAt(segments);
    expect(path).toBe('@ann@firm.example/a%2Fb/100%2540/%E6%9D%8E%20%E5%AE%89');
    expect(resolveUriPathSegmentsWithDecode(`//${path}/`)).toEqual(segments);
  });

  // Slashes at the ends fall away however many there are, while an empty segment between others
  // stays.
  it.each([
    ['///x//y///', ['x', '', 'y']],
    ['', ['']],
    ['/'.repeat(200_000), ['']],
  ])('are cut at slashes', (path, segments) => {
    expect(resolveUriPathSegmentsWithDecode(path)).toEqual(segments);
  });
});

// `../a` doesn't begin with `./`, so it is completed like a host name; a colon anywhere, even
// before a port, leaves the text as it is.
it.each([
  [undefined, undefined],
  ['', undefined],
  ['#top', '#top'],
  ['//firm.example/a', 'https://firm.example/a'],
  ['/a', undefined],
  ['./a', undefined],
  ['../a', 'http://../a'],
  ['firm.example/a', 'http://firm.example/a'],
  ['firm.example:80/a', 'firm.example:80/a'],
  ['tel:110', 'tel:110'],
])('normalizes the link %j', (url, normalized) => {
  expect(normalizeUrl(url)).toBe(normalized);
});

it('parses absolute URLs only', () => {
  const url = parseUrl('https://firm.example:443/a');
  // The origin leaves out 443, the default port of https.
  expect(url.isOk() && url.value.origin).toBe('https://firm.example');
  expect(parseUrl('/a').value).toEqual({
    code: GlobalErrCode.INVALID_URL,
    reason: 'Invalid URL',
  });
});

describe('expandEmbeddedJson', () => {
  it('expands JSON within JSON', () => {
    // `a` is encoded twice and unwrapped step by step. `{` isn't valid JSON and stays a text,
    // while `["2"]` becomes a list whose text `2` is parsed in turn to a number.
    const inner = JSON.stringify({ id: 1, text: '{', list: '["2"]' });
    expect(expandEmbeddedJson({ a: JSON.stringify(inner), b: undefined })).toEqual({
      a: { id: 1, text: '{', list: [2] },
      b: undefined,
    });
  });

  it('cuts cycles, but not what is merely there twice', () => {
    const shared = { id: 1 };
    const cycle: Record<string, unknown> = { first: shared, second: [shared] };
    // Only the ancestors of a value count as visited, so `shared` expands in both places, but
    // `cycle` within itself is cut.
    cycle.self = [cycle];
    expect(expandEmbeddedJson(cycle)).toEqual({
      first: { id: 1 },
      second: [{ id: 1 }],
      self: ['<circular>'],
    });
  });
});
