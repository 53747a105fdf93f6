/*
 * Checks the encoders of the lowest file layer one by one, in memory, against exact bytes, sizes
 * and refusals. Two helpers reduce each result to a string, so that tables can hold accepted and
 * refused input side by side. The limits tested are mostly the last value that fits and the first
 * that does not. The allocation tests at the end check where maps and blocks come to stand.
 */
import type { EitherResult } from 'corvane-err-utils';
import { describe, expect, it } from 'vitest';
import { computePstCrc32 } from '../binary/computePstCrc32.ts';
import { getUnicodeNdbReservedMapOffsets } from './allocationLayout.ts';
import { UnicodeNdbAllocator } from './allocator.ts';
import {
  encodeUnicodeBlockBTreeLeafEntry,
  encodeUnicodeBTreeIntermediateEntry,
  encodeUnicodeNodeBTreeLeafEntry,
} from './bTreeEntry.ts';
import { type BTreeKind, encodeUnicodeBTreePage } from './bTreePage.ts';
import { encodeUnicodeDataBlock } from './dataBlock.ts';
import { encodeUnicodePstHeader } from './header.ts';
import { computeNdbPageSignature, encodeUnicodePage } from './page.ts';
import { encodePstPermutativeData, PST_PERMUTATIVE_ENCODE_TABLE } from './permutativeEncoding.ts';
import { getMaximumContiguousFreeSlotCount } from './slotBitmap.ts';
import {
  encodeUnicodeSubnodeIntermediateBlock,
  encodeUnicodeSubnodeLeafBlock,
} from './subnodeBlock.ts';

/**
 * A failed result becomes an empty string, so that the length and pattern checks below fail on it
 * too.
 */
const hex = (result: EitherResult<Uint8Array>) =>
  Buffer.from(result.isOk() ? result.value : []).toString('hex');
const reason = (result: EitherResult<unknown>) => (result.isErr() ? result.value.reason : 'ok');

// The upper and lower 16 bits are folded together: 0x905200 ^ 0x24b = 0x90504b, then 0x90 ^ 0x504b
// = 0x50db. The third case differs from the second only above bit 31 and must sign the same.
it('signs a place and id by their low 32 bits', () => {
  const signature = (fileOffset: bigint, pageId: bigint) =>
    computeNdbPageSignature({ fileOffset, pageId });
  expect(signature(0x905200n, 0x24bn)).toBe(0x50db);
  expect(signature(0x4c00n, 4n)).toBe(0x4c04);
  expect(signature(0x1_0000_4c00n, 4n)).toBe(0x4c04);
});

it('permutes data of any length through a table without typing errors', () => {
  // The checksum pins the whole table, which the comparison below cannot do, since it takes its
  // expected values from that table.
  expect(computePstCrc32(PST_PERMUTATIVE_ENCODE_TABLE)).toBe(0x82a02835);
  // 259 bytes run through all 256 values and wrap around to 0, 1 and 2; the length is odd, so it
  // is no multiple of a word size either.
  const data = Uint8Array.from({ length: 259 }, (_, i) => i);
  expect(encodePstPermutativeData(data)).toEqual(
    data.map((byte) => PST_PERMUTATIVE_ENCODE_TABLE[byte] ?? -1),
  );
});

it('encodes the header with its two checksums', () => {
  const noPage = { fileOffset: 0, pageId: 0n };
  const input = {
    nextPageId: 1n,
    root: {
      fileEof: 564,
      allocationMapLastOffset: 0,
      allocationMapFreeByteLength: 0,
      pageMapFreeByteLength: 0,
      nodeBTree: noPage,
      blockBTree: noPage,
      allocationMapValid: false,
    },
  };
  const header = Buffer.from(hex(encodeUnicodePstHeader(input)), 'hex');
  expect(header).toHaveLength(564);
  // The first checksum stands right behind the four magic bytes, the second behind the 516 bytes
  // it covers: 8 + 516 = 524.
  expect(header.readUInt32LE(4)).toBe(0xf1162dbd);
  expect(header.readUInt32LE(524)).toBe(0xa9a8f3fa);
  expect(reason(encodeUnicodePstHeader({ ...input, nodeIndexByType: [1] }))).toMatch(/32 NID_TYPE/);
});

describe('a data block', () => {
  const encode = (data: Uint8Array, fileOffset = 0n, blockId = 4n) =>
    encodeUnicodeDataBlock({ blockId, data, fileOffset });

  // Each block ends in a 16-byte trailer and is padded to a multiple of 64: 48 + 16 is exactly 64,
  // 49 + 16 needs 128, and 8176 + 16 fills 8192.
  it.each([
    [1, 64],
    [48, 64],
    [49, 128],
    [8176, 8192],
  ])('of %i bytes takes %i', (length, allocated) => {
    const block = encode(new Uint8Array(length).fill(7));
    expect(hex(block)).toHaveLength(2 * allocated);
  });

  // The first row also has a misaligned offset, so it shows that the length is checked before the
  // place. Id 6 is even but no multiple of four; id 0 is one, but too small.
  it.each([
    [0, 32n, 4n, /1 to 8176/],
    [8177, 0n, 4n, /1 to 8176/],
    [1, 32n, 4n, /64-byte aligned/],
    [1, 64n, 6n, /multiple of four/],
    [1, 64n, 0n, /multiple of four/],
  ])('of %i bytes at %i with id %i is refused', (length, fileOffset, blockId, expected) => {
    expect(reason(encode(new Uint8Array(length), fileOffset, blockId))).toMatch(expected);
  });
});

describe('tree entries and pages', () => {
  const child = { childFileOffset: 0n, childPageId: 1n, key: 1n };
  const block = { blockId: 6n, dataByteLength: 1, fileOffset: 64n, referenceCount: 2 };
  const node = { dataBlockId: 0n, nodeId: 0x21 };

  it('are laid out as the format wants', () => {
    expect(hex(encodeUnicodeBTreeIntermediateEntry(child))).toMatch(/^01(00){7}01(00){15}$/);
    // Id and offset take eight bytes each, length and reference count two each, and four zero
    // bytes fill the entry up to 24.
    expect(hex(encodeUnicodeBlockBTreeLeafEntry(block))).toMatch(
      /^06(00){7}40(00){7}01000200(00){4}$/,
    );
    // The node id is widened to eight bytes, but the parent's id keeps four and is followed by
    // padding. The 16 zeros between them are the absent data and subnode block ids.
    expect(hex(encodeUnicodeNodeBTreeLeafEntry({ ...node, parentNodeId: 0x122 }))).toMatch(
      /^21(00){7}(00){16}22010000(00){4}$/,
    );
  });

  // Each row spoils one field of an otherwise valid entry. 8n fails as a subnode block because
  // such ids leave a remainder of 2 when divided by four.
  it.each([
    [encodeUnicodeBTreeIntermediateEntry({ ...child, key: 0n }), /BTENTRY key/],
    [encodeUnicodeBTreeIntermediateEntry({ ...child, childPageId: 2n }), /odd/],
    [encodeUnicodeBTreeIntermediateEntry({ ...child, childFileOffset: 256n }), /512-byte/],
    [encodeUnicodeBlockBTreeLeafEntry({ ...block, blockId: 5n }), /BBTENTRY BID/],
    [encodeUnicodeBlockBTreeLeafEntry({ ...block, dataByteLength: 8177 }), /cb/],
    [encodeUnicodeBlockBTreeLeafEntry({ ...block, fileOffset: 32n }), /64-byte/],
    [encodeUnicodeBlockBTreeLeafEntry({ ...block, referenceCount: 65536 }), /cRef/],
    [encodeUnicodeNodeBTreeLeafEntry({ ...node, dataBlockId: 2n }), /bidData/],
    [encodeUnicodeNodeBTreeLeafEntry({ ...node, nodeId: 2 ** 32 }), /nid must/],
    [encodeUnicodeNodeBTreeLeafEntry({ ...node, parentNodeId: 0 }), /nidParent/],
    [encodeUnicodeNodeBTreeLeafEntry({ ...node, subnodeBlockId: 8n }), /bidSub/],
  ])('refuse what the format forbids (%#)', (result, expected) => {
    expect(reason(result)).toMatch(expected);
  });

  // 20 entries of 24 bytes and 15 of 32 both take 480 bytes; one more would need 504 or 512,
  // beyond the 496 bytes of a page's data. A page without entries is allowed.
  it.each<[BTreeKind, number, number, number, string]>([
    ['bbt', 0, 20, 24, 'ok'],
    ['nbt', 0, 15, 32, 'ok'],
    ['nbt', 1, 20, 24, 'ok'],
    ['bbt', 0, 0, 24, 'ok'],
    ['bbt', 0, 21, 24, 'BBT leaf page cannot contain more than 20 entries'],
    ['nbt', 0, 16, 32, 'NBT leaf page cannot contain more than 15 entries'],
    ['nbt', 1, 1, 32, 'NBT intermediate entry must contain 24 bytes'],
    ['nbt', 9, 1, 24, 'Unicode BTree page level must be an integer from 0 to 8'],
  ])(
    'a %s page on level %i takes %i entries of %i bytes: %s',
    (kind, level, count, size, response) => {
      const entries = Array.from({ length: count }, () => new Uint8Array(size));
      const page = encodeUnicodeBTreePage({ entries, fileOffset: 0n, kind, level, pageId: 1n });
      expect(reason(page)).toBe(response);
    },
  );

  it('a page holds exactly 496 bytes of data', () => {
    const page = { pageType: 0x84, pageId: 0n, signature: 0 } as const;
    expect(reason(encodeUnicodePage({ ...page, data: new Uint8Array(495) }))).toMatch(/495$/);
  });
});

describe('a subnode block', () => {
  const place = { blockId: 6n, fileOffset: 0n };
  // A step of 0 gives every entry the same id, which the rule of strictly increasing ids must
  // refuse.
  const leaves = (count: number, step = 1) =>
    Array.from({ length: count }, (_, i) => ({ nodeId: 1 + i * step, dataBlockId: 4n }));
  const children = (count: number) =>
    Array.from({ length: count }, (_, i) => ({ nodeId: 1 + i, childBlockId: 6n }));

  // 340 leaf entries of 24 bytes and 510 intermediate ones of 16 both take 8160 bytes; one more of
  // either, with the 8-byte header, would pass 8176. Id 2 leaves the right remainder but lies
  // below 4, the smallest block id.
  it.each([
    [encodeUnicodeSubnodeLeafBlock({ ...place, entries: leaves(340) }), 'ok'],
    [encodeUnicodeSubnodeIntermediateBlock({ ...place, entries: children(510) }), 'ok'],
    [encodeUnicodeSubnodeLeafBlock({ ...place, entries: leaves(341) }), '1 to 340 entries'],
    [encodeUnicodeSubnodeLeafBlock({ ...place, entries: [] }), '1 to 340 entries'],
    [encodeUnicodeSubnodeIntermediateBlock({ ...place, entries: children(511) }), '1 to 510'],
    [encodeUnicodeSubnodeLeafBlock({ ...place, entries: leaves(2, 0) }), 'strictly increasing'],
    [encodeUnicodeSubnodeLeafBlock({ ...place, blockId: 2n, entries: leaves(1) }), 'internal BID'],
    [encodeUnicodeSubnodeLeafBlock({ ...place, fileOffset: 32n, entries: leaves(1) }), '64-byte'],
  ])('keeps its limits (%#)', (result, expected) => {
    expect(reason(result)).toContain(expected);
  });
});

describe('the allocation', () => {
  // The later rows follow the periods of the rarer maps: 624 is 128 + 496, and 39,936 is 8192 + 64
  // * 496.
  it.each([
    [0, [0x84, 0x83]],
    [1, [0x84]],
    [120, [0x84, 0x83]],
    [128, [0x84, 0x83, 0x82]],
    [624, [0x84, 0x83, 0x82]],
    [8192, [0x84, 0x83, 0x85]],
    [39_936, [0x84, 0x83, 0x85]],
  ])('stretch %i begins with the maps %j', (index, pageTypes) => {
    expect([...getUnicodeNdbReservedMapOffsets(index).keys()]).toEqual(pageTypes);
  });

  it('places blocks one behind the other and never on a map', () => {
    const allocator = new UnicodeNdbAllocator();
    expect(allocator.allocateBlock(64).value).toBe(0x4c00);
    expect(allocator.allocateBlock(64).value).toBe(0x4c40);
    // One map page has 496 * 8 bits, each standing for 64 bytes, which makes 253,952 bytes to a
    // stretch.
    const firstStretchEnd = 0x4400 + 253_952;
    let place = 0;
    // Ends with the first block that would reach the end of the stretch. It must land 512 bytes
    // behind that end, since stretch 1 begins with a single map page.
    while (place + 8192 < firstStretchEnd) place = Number(allocator.allocateBlock(8192).value);
    expect(place).toBe(firstStretchEnd + 512);
    // 8256 is a multiple of 64 but exceeds the largest block of 8192.
    for (const length of [0, 63, 100, 8256, 64.5]) {
      expect(reason(allocator.allocateBlock(length))).toMatch(/64-byte multiple/);
    }
  });

  // Zero bits are free and the highest bit of a byte comes first, so the run in 0xf0, 0x0f crosses
  // the byte border. 256 free bits give 255, the highest count reported.
  it.each([
    [[], 0],
    [[0x80], 7],
    [[0xf0, 0x0f], 8],
    [[0xff, 0xff], 0],
    [Array(32).fill(0), 255],
  ])('the longest free run of %j is %i', (map, longest) => {
    expect(getMaximumContiguousFreeSlotCount(Uint8Array.from(map))).toBe(longest);
  });
});
