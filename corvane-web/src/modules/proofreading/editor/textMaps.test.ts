/*
 * Builds small texts by hand and follows offsets between what the editor holds and what checks
 * read. Segments become one canonical text whose ranges must lead back to raw ones, and a single
 * string is mapped in the same spirit. Between them, block hashes are compared for equality and
 * difference.
 */
import {
  createBr,
  createImage,
  createSelectionMarker,
  createText,
} from 'roosterjs-content-model-dom';
import { expect, it } from 'vitest';
import {
  buildBlockHash,
  buildCanonicalTextMapFromSegments,
  mapCanonicalRangeToRaw,
} from './canonicalText.ts';
import { buildNormalizedTextMap, resolveNormalizedBoundary } from './liveText.ts';

it('maps the text that checks see to the segments of the editor', () => {
  const segments = [
    createText('a\r\nb'),
    createImage('berth.png'),
    createText('\u200bc\u00a0d'),
    createSelectionMarker(),
    createBr(),
  ];
  const map = buildCanonicalTextMapFromSegments(segments);
  // The raw length is 4 + 1 + 4 + 0 + 1: a selection marker takes no room, but its place is kept
  // as offset 7.
  expect(map).toMatchObject({
    canonicalText: 'a\nb\uFFFCc d\n',
    rawLength: 10,
    protectedRanges: [{ start: 3, end: 4, kind: 'nonText' }],
    selectionOffsets: [7],
  });
  expect(mapCanonicalRangeToRaw(map, 1, 3)).toEqual({ start: 1, end: 4 });
  // Canonical 4 is the "c". The image is raw 4 and the zero-width space raw 5, so the range must
  // start at 6.
  expect(mapCanonicalRangeToRaw(map, 4, 7)).toEqual({ start: 6, end: 9 });
  expect(mapCanonicalRangeToRaw(map, 8, 8)).toEqual({ start: 10, end: 10 });
});

it('hashes everything on which a verdict depends', () => {
  const hash = (kind: 'paragraph' | 'quote', text: string, protectedAs?: 'text' | 'nonText') =>
    buildBlockHash({
      kind,
      canonicalText: text,
      protectedRanges: protectedAs && [{ start: 0, end: 2, kind: protectedAs }],
    });
  const hashes = [
    hash('paragraph', 'abc'),
    hash('quote', 'abc'),
    hash('paragraph', 'acb'),
    hash('paragraph', 'abc', 'text'),
    hash('paragraph', 'abc', 'nonText'),
  ];
  expect(new Set(hashes).size).toBe(hashes.length);
  expect(hash('paragraph', 'abc')).toBe(hashes[0]);
});

it('finds the place of a visible character beside an invisible one', () => {
  const { text, units, normalizedOffsetByRawBoundary } = buildNormalizedTextMap('a\u200bb');
  expect([text, normalizedOffsetByRawBoundary]).toEqual(['ab', [0, 1, 1, 2]]);
  // The "b" spans raw 2 to 3. No visible character starts at 2 or ends at 0, hence the two
  // undefined results.
  expect([
    resolveNormalizedBoundary(units, 1, 'start'),
    resolveNormalizedBoundary(units, 2, 'end'),
    resolveNormalizedBoundary(units, 2, 'start'),
    resolveNormalizedBoundary(units, 0, 'end'),
  ]).toEqual([2, 3, undefined, undefined]);
});
