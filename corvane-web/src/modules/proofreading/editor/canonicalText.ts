import type {
  ReadonlyContentModelParagraph,
  ReadonlyContentModelSegment,
  ReadonlyContentModelText,
} from 'roosterjs-content-model-types';
import {
  detectEditorProofreadingTextProtectedRanges,
  mergeEditorProofreadingProtectedRanges,
} from '../engine/protectedRanges.ts';
import type {
  EditorProofreadingBlockKind,
  EditorProofreadingProtectedRange,
  EditorProofreadingRange,
} from '../engine/types.ts';

// Two kinds of offsets count the characters of a paragraph. Raw offsets follow the editor's segments:
// a text counts its code units, the caret nothing and any other segment one. Canonical offsets follow
// the text that checks see.

/** Stands in the text for a picture, mention or other object. */
export const EDITOR_PROOFREADING_NON_TEXT_PLACEHOLDER = '\uFFFC';

const BLOCK_HASH_VERSION = '1';

const zeroWidthMarkers = new Set('\u200B\u2060\uFEFF');

/** The raw range of one canonical code unit. */
export interface CanonicalUnit {
  readonly rawStart: number;
  readonly rawEnd: number;
}

export interface CanonicalTextMap {
  readonly canonicalText: string;
  readonly units: readonly CanonicalUnit[];
  readonly rawLength: number;
  readonly protectedRanges: readonly EditorProofreadingProtectedRange[];
  /** Where the caret, or each end of the selection, stands. */
  readonly selectionOffsets: readonly number[];
}

/** Returns one code unit for each visible one, and nothing for an invisible marker. */
export function normalizeVisibleCodeUnit(codeUnit: string): string {
  if (codeUnit === '\u00A0') return ' ';
  return zeroWidthMarkers.has(codeUnit) ? '' : codeUnit;
}

const needsConversion = /[\r\u00A0\u200B\u2060\uFEFF]/;

export function appendTextSegmentToMap(
  text: string,
  rawBase: number,
): { canonicalText: string; units: CanonicalUnit[]; rawEnd: number } {
  const units: CanonicalUnit[] = [];
  const rawEnd = rawBase + text.length;
  if (!needsConversion.test(text)) {
    for (let raw = rawBase; raw < rawEnd; raw += 1) units.push({ rawStart: raw, rawEnd: raw + 1 });
    return { canonicalText: text, units, rawEnd };
  }
  let canonicalText = '';
  for (let index = 0; index < text.length; ) {
    const isLineEnd = text[index] === '\r';
    const size = isLineEnd && text[index + 1] === '\n' ? 2 : 1;
    const character = isLineEnd ? '\n' : normalizeVisibleCodeUnit(text[index] ?? '');
    if (character) {
      canonicalText += character;
      units.push({ rawStart: rawBase + index, rawEnd: rawBase + index + size });
    }
    index += size;
  }
  return { canonicalText, units, rawEnd };
}

export function buildCanonicalTextMapFromSegments(
  segments: readonly ReadonlyContentModelSegment[],
): CanonicalTextMap {
  const objectRanges: EditorProofreadingProtectedRange[] = [];
  const selectionOffsets: number[] = [];
  /** The text segments as they are now, and undefined for each object or line break. */
  const pieces: (string | undefined)[] = [];
  let canonicalText = '';
  let rawLength = 0;
  for (const segment of segments) {
    if (segment.segmentType === 'SelectionMarker') {
      selectionOffsets.push(canonicalText.length);
    } else if (segment.segmentType === 'Text') {
      const { text } = segment;
      canonicalText += needsConversion.test(text)
        ? appendTextSegmentToMap(text, rawLength).canonicalText
        : text;
      rawLength += text.length;
      pieces.push(text);
    } else {
      const isLineBreak = segment.segmentType === 'Br';
      if (!isLineBreak) {
        const start = canonicalText.length;
        objectRanges.push({ start, end: start + 1, kind: 'nonText' });
      }
      canonicalText += isLineBreak ? '\n' : EDITOR_PROOFREADING_NON_TEXT_PLACEHOLDER;
      rawLength += 1;
      pieces.push(undefined);
    }
  }
  const protectedRanges = mergeEditorProofreadingProtectedRanges([
    ...objectRanges,
    ...detectEditorProofreadingTextProtectedRanges(canonicalText),
  ]);
  let units: readonly CanonicalUnit[] | undefined;
  return {
    canonicalText,
    // Only paragraphs with issues need them, and a long mail has a hundred thousand.
    get units() {
      units ??= createUnits(pieces);
      return units;
    },
    rawLength,
    protectedRanges,
    selectionOffsets,
  };
}

function createUnits(pieces: readonly (string | undefined)[]): CanonicalUnit[] {
  const units: CanonicalUnit[] = [];
  let raw = 0;
  for (const piece of pieces) {
    if (piece === undefined) {
      units.push({ rawStart: raw, rawEnd: raw + 1 });
      raw += 1;
    } else {
      const added = appendTextSegmentToMap(piece, raw);
      // A segment can hold a whole mail, which is too much for the arguments of one call.
      for (const unit of added.units) units.push(unit);
      raw = added.rawEnd;
    }
  }
  return units;
}

export function mapCanonicalRangeToRaw(
  { units, rawLength }: Pick<CanonicalTextMap, 'units' | 'rawLength'>,
  canonicalStart: number,
  canonicalEnd: number,
): EditorProofreadingRange {
  const start = units[canonicalStart]?.rawStart ?? rawLength;
  const end = units[canonicalEnd - 1]?.rawEnd ?? start;
  return { start, end: Math.max(start, end) };
}

/** The raw range of one text segment. */
export interface TextSegmentRange extends EditorProofreadingRange {
  readonly segment: ReadonlyContentModelText;
}

export function collectTextSegmentRanges({
  segments,
}: Pick<ReadonlyContentModelParagraph, 'segments'>): TextSegmentRange[] {
  const ranges: TextSegmentRange[] = [];
  let raw = 0;
  for (const segment of segments) {
    if (segment.segmentType === 'SelectionMarker') continue;
    const start = raw;
    raw += segment.segmentType === 'Text' ? segment.text.length : 1;
    if (segment.segmentType === 'Text') ranges.push({ segment, start, end: raw });
  }
  return ranges;
}

/** Fast, and long enough that two texts of one mail never share it. */
function stableHash(text: string): string {
  let a = 0xdeadbeef;
  let b = 0x41c6ce57;
  let c = 0x9e3779b9;
  let d = 0x85ebca6b;
  for (let index = 0; index < text.length; index += 1) {
    const code = text.charCodeAt(index);
    a = Math.imul(a ^ code, 2654435761);
    b = Math.imul(b ^ code, 1597334677);
    c = Math.imul(c ^ code, 2246822507);
    d = Math.imul(d ^ code, 3266489909);
    a = (a << 13) | (a >>> 19);
    c = (c << 17) | (c >>> 15);
  }
  return [a, b, c, d].map((part) => (part >>> 0).toString(36)).join('-');
}

export function buildBlockHash({
  kind,
  canonicalText,
  protectedRanges = [],
}: {
  kind: EditorProofreadingBlockKind;
  canonicalText: string;
  protectedRanges?: readonly EditorProofreadingProtectedRange[];
}): string {
  const protectedRangeSignature = JSON.stringify(
    mergeEditorProofreadingProtectedRanges(protectedRanges).map((range) => [
      range.start,
      range.end,
      range.kind,
    ]),
  );
  const payload = {
    version: BLOCK_HASH_VERSION,
    kind,
    text: canonicalText,
    protectedRangeSignature,
  };
  return `${BLOCK_HASH_VERSION}:${stableHash(JSON.stringify(payload))}`;
}
