/*
 * Checks that the parser reads the cyclic encoding and the ANSI format. A test file is written in
 * the writer's own format, converted in memory, put back at the same path and then opened through
 * the public parser. The converters find the blocks and nodes by walking the file's own page
 * trees, and have to renew the checksums of what they change. Both cases share one path and expect
 * the same folders, mails and attachment.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { computePstCrc32, unpermuteInPlace } from 'pst-file-writer/format';
import { memorySource, patchPstData, writeTestPst } from 'pst-file-writer/testing';
import { afterAll, expect, it } from 'vitest';
import { decodeCyclicInPlace } from './format/cyclicEncoding.ts';
import { fileLayouts, readId } from './format/fileLayout.ts';
import { parseHeader } from './format/header.ts';
import { PageTree } from './format/PageTree.ts';
import { openPstFile } from './index.ts';

const directory = mkdtempSync(join(tmpdir(), 'pst-older-'));
const path = join(directory, 'test.pst');
afterAll(() => rmSync(directory, { recursive: true }));

const unicode = fileLayouts.get(23) ?? expect.unreachable();
const pageTypes = { blocks: 0x80, nodes: 0x81 };

function listEntries(file: Buffer, pageType: number): Buffer[] {
  const { nodeTreeOffset, blockTreeOffset } = parseHeader(file.subarray(0, 564), file.length);
  const tree = new PageTree({
    layout: unicode,
    pageType,
    rootOffset: pageType === pageTypes.nodes ? nodeTreeOffset : blockTreeOffset,
    readKey: (bytes, offset) => readId(bytes, offset, unicode),
    read: (offset, length) => file.subarray(offset, offset + length),
  });
  return [...tree.entries()].map((entry) => Buffer.from(entry));
}

interface Block {
  id: number;
  data: Buffer;
  trailer: Buffer;
}

/**
 * The data and trailer are views, so writing to them changes the file. A block takes its data plus
 * a 16-byte trailer, rounded up to 64 bytes: 100 bytes of data take 128, with the trailer at 112.
 */
function listBlocks(file: Buffer): Block[] {
  return listEntries(file, pageTypes.blocks).map((entry) => {
    const start = readId(entry, 8, unicode);
    const length = entry.readUInt16LE(16);
    const end = start + Math.ceil((length + 16) / 64) * 64;
    return {
      id: readId(entry, 0, unicode),
      data: file.subarray(start, start + length),
      trailer: file.subarray(end - 16, end),
    };
  });
}

/** Encodes the data of a file in the other way that the format has. */
function encodeCyclically(file: Buffer): Buffer {
  file.writeUInt8(2, unicode.header.encoding);
  for (const { id, data, trailer } of listBlocks(file)) {
    // Blocks with this bit in their id hold references to other blocks and are stored without
    // encoding.
    if (id & 2) continue;
    const plain = Buffer.from(data);
    unpermuteInPlace(plain);
    // The cyclic encoding is its own inverse, so decoding plain data encodes it. The block's id is
    // the key.
    decodeCyclicInPlace(plain, id);
    data.set(plain);
    trailer.writeUInt32LE(computePstCrc32(data), 4);
  }
  return file;
}

/**
 * Keeps the low four bytes of each eight, which halves a list of 64-bit ids and offsets.
 */
const toShortIds = (bytes: Buffer) =>
  Buffer.concat(
    Array.from({ length: Math.floor(bytes.length / 8) }, (_, n) =>
      bytes.subarray(8 * n, 8 * n + 4),
    ),
  );

function toNumbers(...numbers: number[]): Buffer {
  return Buffer.from(Uint32Array.from(numbers).buffer);
}

/**
 * Folds the XOR of offset and id into 16 bits. Offset 0x14800 and id 4 give 0x14804, then 1 ^
 * 0x4804 = 0x4805.
 */
const sign = (offset: number, id: number) => ((offset ^ id) >>> 16) ^ ((offset ^ id) & 0xffff);

/** Writes the nodes and blocks of a file as programs from before 2003 did. */
function toAnsi(file: Buffer): Buffer {
  const parts: Buffer[] = [Buffer.alloc(0x4800)];
  let end = 0x4800;
  // Returns the offset at which the part begins. The part is kept by reference, so callers can
  // fill it in afterwards, up to the final concat.
  function append(part: Buffer): number {
    parts.push(part);
    end += part.length;
    return end - part.length;
  }

  const blockEntries = listBlocks(file).map(({ id, data }) => {
    // Blocks of references have 8 header bytes in the source. Those that start with 2 keep just
    // the first 4 here, and the ids after the header shrink to 4 bytes.
    const headerSize = data[0] === 2 ? 4 : 8;
    const stored =
      id & 2 ? Buffer.concat([data.subarray(0, headerSize), toShortIds(data.subarray(8))]) : data;
    const block = Buffer.alloc(Math.ceil((stored.length + 12) / 64) * 64);
    // The block is placed while still empty, because its signature depends on its offset.
    const offset = append(block);
    stored.copy(block);
    const trailer = toNumbers(0, id, computePstCrc32(stored));
    trailer.writeUInt16LE(stored.length, 0);
    trailer.writeUInt16LE(sign(offset, id), 2);
    trailer.copy(block, block.length - 12);
    // The last number packs two 16-bit fields: the length in the low half and a count of 2 in the
    // high half.
    return toNumbers(id, offset, stored.length + 2 * 0x10000);
  });
  const nodeEntries = listEntries(file, pageTypes.nodes).map((entry) => toShortIds(entry));

  let lastPageId = 1000;
  function writePage(entries: Buffer[], pageType: number, level: number): Buffer {
    const id = ++lastPageId;
    const page = Buffer.alloc(512);
    Buffer.concat(entries).copy(page);
    const entrySize = entries[0]?.length ?? 0;
    page.set([entries.length, Math.floor(496 / entrySize), entrySize, level], 496);
    page.set([pageType, pageType], 500);
    // Pages start at multiples of 512. With the end at 0x4840, 448 bytes of padding are added.
    append(Buffer.alloc(-end & 511));
    const offset = append(page);
    page.writeUInt16LE(sign(offset, id), 502);
    page.writeUInt32LE(id, 504);
    // The checksum covers the entries and the counts behind them, so it comes after both are set.
    page.writeUInt32LE(computePstCrc32(page.subarray(0, 500)), 508);
    return toNumbers(entries[0]?.readUInt32LE(0) ?? 0, id, offset);
  }

  /** Returns the id and the offset of the tree's top page. */
  function writeTree(entries: Buffer[], pageType: number, level = 0): Buffer {
    // A page has 496 bytes for entries: 41 of the 12-byte block entries, or 31 entries of 16
    // bytes.
    const perPage = Math.floor(496 / (entries[0]?.length ?? 1));
    const pages: Buffer[] = [];
    for (let start = 0; start < entries.length; start += perPage) {
      pages.push(writePage(entries.slice(start, start + perPage), pageType, level));
    }
    const [top] = pages;
    // Several pages become the entries of a further level, until one page is left. Dropping the
    // first 4 bytes of its entry removes the key. There must be at least one entry, or no top page
    // would ever arise.
    return top && pages.length === 1 ? top.subarray(4) : writeTree(pages, pageType, level + 1);
  }

  const nodes = writeTree(nodeEntries, pageTypes.nodes);
  const blocks = writeTree(blockEntries, pageTypes.blocks);

  const written = Buffer.concat(parts);
  written.write('!BDN', 0, 'latin1');
  written.write('SM', 8, 'latin1');
  written.set([14, 0, 19, 0, 1, 1], 10);
  // Puts the file's length at 168, the node tree's id and offset at 184 and those of the block
  // tree at 192.
  written.set(Buffer.concat([toNumbers(written.length, 0, 0, 0), nodes, blocks]), 168);
  written.fill(0xff, 204, 460);
  written.set([0x80, 1], 460);
  // This checksum covers 471 bytes from offset 8, so the fields above must be final.
  written.writeUInt32LE(computePstCrc32(written.subarray(8, 8 + 471)), 4);
  return written;
}

const hex = (text: string) => Buffer.from(text, 'hex');

/**
 * Patches until a call throws, which is taken to mean that no match is left. The replacement must
 * therefore not contain the text it replaces.
 */
function replaceData(from: Buffer, to: Buffer): void {
  while (true) {
    try {
      patchPstData(path, from, to);
    } catch {
      return;
    }
  }
}

/** Stores names and subjects in the code page that only the first mail says. */
function useCodePages(): void {
  replaceData(hex('01301f00'), hex('01301e00'));
  replaceData(hex('37001f00'), hex('37001e00'));
  replaceData(Buffer.from('码头', 'utf16le'), hex('c2ebcdb7'));
  // Replaces property 0x3fde with value 65001 by property 0x3ffd with value 936, the code page in
  // which the four bytes above spell 码头.
  patchPstData(path, hex('de3f0300e9fd0000'), hex('fd3f0300a8030000'));
}

const attachment = Buffer.from(Array.from({ length: 30_000 }, (_, n) => (n * 7919) >>> 5));

// The converters are functions because the file they read exists only once the test has written
// it.
it.each([
  ['with cyclic encoding', () => encodeCyclically(readFileSync(path))],
  [
    'of the ANSI format',
    () => {
      useCodePages();
      return toAnsi(readFileSync(path));
    },
  ],
])('reads a file %s', async (_title, convert) => {
  await writeTestPst(path, {
    Inbox: [
      { subject: '码头', htmlBody: 'At the pier' },
      { subject: '码头', htmlBody: 'At the pier' },
      ...Array.from({ length: 58 }, (_, n) => ({ subject: `#${n}` })),
      {
        subject: 'Tides',
        htmlBody: '<p>High at nine</p>',
        to: [{ name: 'ann', emailAddress: 'ann@example.com' }],
        attachments: [{ kind: 'ordinary', filename: 'a.bin', source: memorySource(attachment) }],
      },
    ],
    'Inbox/码头': [],
  });
  writeFileSync(path, convert());
  const parser = openPstFile(path);
  if (parser.isErr()) throw new Error(parser.value.reason);
  const { getMailFolders, getMailList, close } = parser.value;
  const folders = getMailFolders();
  expect(folders.value).toMatchObject([
    { name: 'Deleted Items' },
    { name: 'Inbox', total: 61 },
    { name: '码头' },
  ]);
  const inbox = folders.isOk() ? folders.value[1] : undefined;
  const listed = getMailList({ folderId: `${inbox?.id}`, offset: 0, length: 61 });
  const mails = listed.isOk() ? listed.value.mailList : [];
  expect(mails.slice(0, 3).map(({ subject }) => subject)).toEqual(['码头', '码头', '#0']);
  const mail = mails.at(-1);
  expect(mail).toMatchObject({ subject: 'Tides', body: { html: '<p>High at nine</p>' } });
  // Recipients and attachment content are read through the open file, so closing comes last.
  expect(mail?.readRecipients().to).toEqual([{ name: 'ann', email: 'ann@example.com' }]);
  expect(mail?.getAttachment(0).readContent().equals(attachment)).toBe(true);
  close();
});
