/*
 * Checks `getChangedChildren` against 300 pseudo-random edits, by patching the old children with
 * its result and expecting the new ones.
 */
import { expect, it } from 'vitest';
import { getChangedChildren } from './changedChildren.ts';
import { Document } from './Document.ts';
import { Text } from './Text.ts';

it('finds what differs between two versions of a long document', () => {
  const create = () => Text.create('x');
  // The fixed seed makes every run repeat the same edits.
  let seed = 7;
  const random = (end: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % end;
  };
  const first = Document.create({ nodes: Array.from({ length: 3000 }, create) });
  let document = first;
  for (let step = 0; step < 300; step += 1) {
    // Comparing with the first document now and then gives long stretches that cover many edits,
    // while neighbouring versions differ in one place.
    const before = random(10) === 0 ? first : document;
    const path = [random(document.nodes.length)];
    const kind = random(3);
    if (kind === 0) document = document.insertNode(path, create());
    else if (kind === 1) document = document.removeNode(path);
    else document = document.replaceNode(path, create());

    const { start, removed, added } = getChangedChildren(before, document);
    const patched = before.nodes.toSpliced(start, removed.length, ...added);
    expect(patched.length).toBe(document.nodes.length);
    expect(patched.every((node, index) => node === document.nodes[index])).toBe(true);
    // A replacement counts twice, as one node removed and one added.
    if (before !== first) expect(removed.length + added.length).toBe(kind === 2 ? 2 : 1);
  }
});
