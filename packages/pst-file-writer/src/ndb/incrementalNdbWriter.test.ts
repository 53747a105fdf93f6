/*
 * Writes whole files through the incremental writer and has a separate checker read them back from
 * disk. The node sizes and counts are picked so that data, subnodes and page trees each need more
 * than one level. Other tests use sinks that drop, refuse or throw, to see which errors reach the
 * caller and what remains in the file.
 */
import { readFileSync } from 'node:fs';
import { err, ok } from 'corvane-err-utils';
import { describe, expect, it } from 'vitest';
import { FileSink } from '../../test-support/fileSink.ts';
import { NdbChecker, type StoredNode } from '../../test-support/ndbChecker.ts';
import { temporaryFile } from '../../test-support/temporaryFile.ts';
import { IncrementalNdbWriter, type NdbNode } from './incrementalNdbWriter.ts';
import type { RandomAccessSink } from './randomAccessSink.ts';

const nowhere: RandomAccessSink = { write: async () => ok() };
const options = { cryptMethod: 'permute', uniqueValue: 1 } as const;

/** Bytes that differ between nodes and between the blocks of one node. */
function sample(seed: number, byteLength: number): Buffer {
  const bytes = Buffer.alloc(byteLength);
  // The second term shifts the pattern by 7 every 256 bytes, so that it does not simply repeat:
  // byte 0 is `seed`, byte 256 is `seed + 7`.
  for (let i = 0; i < byteLength; i++) bytes[i] = (seed + i + (i >>> 8) * 7) & 0xff;
  return bytes;
}

/**
 * The sink is closed before the checker opens the same path. The checker is returned open, and the
 * caller closes it.
 */
async function write(nodes: readonly NdbNode[]): Promise<NdbChecker> {
  const path = temporaryFile();
  const sink = await FileSink.create(path);
  const writer = new IncrementalNdbWriter(sink, options);
  expect(await writer.writeNodes(nodes.map((node) => ok(node)))).toEqual(ok());
  expect((await writer.finalize()).isOk()).toBe(true);
  await sink.close();
  return new NdbChecker(path).checkAll();
}

describe('a file of 2,000 nodes', () => {
  it('keeps every rule of the format and preserves all data', async () => {
    // 7 and 2000 share no factor, so every id occurs once, and steps of 32 leave the low five
    // bits, the node's type, unchanged. The data grows from 1 to 9996 bytes, past the 8176 of one
    // block.
    const nodes: NdbNode[] = Array.from({ length: 2000 }, (_, i) => ({
      // Neither ascending nor descending.
      nodeId: 0x10004 + ((i * 7) % 2000) * 32,
      parentNodeId: 0x122,
      data: sample(i, 1 + i * 5),
    }));
    // 400 entries exceed the 340 of one subnode leaf block, so a second level is needed. The
    // nested id 0x3f also occurs among these siblings, which is allowed because ids need to be
    // unique only within their own list.
    const subnodes = Array.from({ length: 400 }, (_, i) => ({
      nodeId: 0x3f + (399 - i) * 32,
      data: sample(i, 100 + i),
      subnodes: i === 7 ? [{ nodeId: 0x3f, data: sample(9, 10_000) }] : undefined,
    }));
    // One list reaches 1021 * 8176 = 8,347,696 bytes, so this data needs two lists and a root.
    const tooLongForOneList = sample(3, 9_000_000);
    nodes.push({ nodeId: 0x21, data: tooLongForOneList });
    nodes.push({ nodeId: 0x61, data: sample(4, 8176), subnodes });
    // Beyond 32 MB the file needs a kind of map that smaller ones lack.
    nodes.push({ nodeId: 0xa1, data: sample(5, 25_000_000) });
    nodes.push({ nodeId: 0xc1 });

    const file = await write(nodes);
    expect(file.problems).toEqual([]);
    expect(file.nodes.size).toBe(nodes.length);
    for (const { nodeId, parentNodeId, data } of nodes) {
      const stored = file.nodes.get(nodeId);
      expect(stored?.parentNodeId).toBe(parentNodeId ?? 0);
      expectData(file, stored, data instanceof Uint8Array ? data : Buffer.alloc(0));
    }
    const storedSubnodes = file.subnodes(file.nodes.get(0x61)?.subnodeBlockId ?? 0);
    expect(storedSubnodes.size).toBe(400);
    for (const { nodeId, data } of subnodes) expectData(file, storedSubnodes.get(nodeId), data);
    // The subnode made at index 7 has the id 0x3f + (399 - 7) * 32.
    const nested = file.subnodes(storedSubnodes.get(0x3f + 392 * 32)?.subnodeBlockId ?? 0);
    expectData(file, nested.get(0x3f), sample(9, 10_000));
    file.close();
  });

  function expectData(file: NdbChecker, stored: StoredNode | undefined, data: Uint8Array) {
    const found = Buffer.concat(file.dataBlocks(stored?.dataBlockId ?? 0));
    expect(found.equals(data)).toBe(true);
  }
});

// A leaf page takes 15 nodes and an intermediate page 20 children: 16 nodes need a second leaf,
// 300 can just fit below one intermediate page, and 301 need another level.
it.each([0, 1, 15, 16, 300, 301])('a tree of %i nodes has a sound shape', async (count) => {
  const nodes = Array.from({ length: count }, (_, i) => ({ nodeId: i + 1, data: sample(i, 1) }));
  const file = await write(nodes);
  expect(file.problems).toEqual([]);
  expect(file.nodes.size).toBe(count);
  file.close();
});

it('refuses wrong ids, empty data and anything after the end', async () => {
  const writer = new IncrementalNdbWriter(nowhere, options);
  const reason = async (node: NdbNode) => {
    const result = await writer.writeNode(node);
    return result.isErr() ? result.value.reason : 'ok';
  };
  expect(await reason({ nodeId: 0 })).toMatch(/non-null/);
  expect(await reason({ nodeId: 2 ** 32 })).toMatch(/non-null/);
  expect(await reason({ nodeId: 5, parentNodeId: 0 })).toMatch(/non-null/);
  expect(await reason({ nodeId: 5, data: Buffer.alloc(0) })).toMatch(/must not be empty/);
  // Id 5 counts as taken although the calls before with it were refused.
  expect(await reason({ nodeId: 5 })).toMatch(/unique/);
  const twice = { nodeId: 1, data: Buffer.of(1) };
  expect(await reason({ nodeId: 6, subnodes: [twice, twice] })).toMatch(/unique within/);
  // Refused nodes do not spoil the writer: it can still be finalized.
  expect((await writer.finalize()).isOk()).toBe(true);
  expect(await reason({ nodeId: 7 })).toMatch(/already been finalized/);
});

describe('when the output fails', () => {
  const diskFull = { code: 'IO_WRITE_FILE_ERROR', reason: 'x', cause: { code: 'ENOSPC' } };
  const large = { nodeId: 1, data: sample(1, 5_000_000) };

  it('passes the failure on and leaves a file without a header', async () => {
    const path = temporaryFile();
    const file = await FileSink.create(path);
    // Room for less than half of the node's data. Once below zero it stays there, so every later
    // write fails too.
    let room = 2_000_000;
    const sink: RandomAccessSink = {
      write: async (bytes, fileOffset) => {
        room -= bytes.length;
        return room < 0 ? err(diskFull) : file.write(bytes, fileOffset);
      },
    };
    const writer = new IncrementalNdbWriter(sink, options);
    expect((await writer.writeNode(large)).value).toEqual(diskFull);
    // The same failure comes back here, so a caller that missed the first one still learns that
    // the file is incomplete.
    expect((await writer.finalize()).value).toEqual(diskFull);
    await file.close();
    // Blocks written before the failure may be in the file, but the header's place must still be
    // zero, so that the file cannot pass for a finished one.
    expect(
      readFileSync(path)
        .subarray(0, 0x4200)
        .every((byte) => byte === 0),
    ).toBe(true);
  });

  it('turns an exception of the sink into a failure, also when nobody waits for that write', async () => {
    const write = () => Promise.reject(new Error('closed'));
    const writer = new IncrementalNdbWriter({ write }, options);
    // The result is left unchecked on purpose: the test is about `finalize` reporting the failure
    // later. A rejection left unhandled on the way would make Vitest fail the run.
    await writer.writeNode({ nodeId: 1, data: sample(1, 1_500_000) });
    await writer.settle();
    expect((await writer.finalize()).value).toMatchObject({ code: 'IO_WRITE_FILE_ERROR' });
  });
});
