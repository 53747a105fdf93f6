/*
 * Checks how groups form around headings, follow operations, keep their data and fold. Each test
 * opens a controller on a flat document whose block types are given as strings, with a small
 * plug-in that makes every heading the owner of a group. Most expectations compare one compact
 * string: a word per block, made of the indexes of the owners of its groups, the innermost first.
 * The folding test also reopens the same value for two users.
 */
import { describe, expect, it } from 'vitest';
import { Block, Document, Text, Value } from '../model/index.ts';
import { Controller } from './Controller.ts';
import { GroupPlugin, toggleFold } from './folding.ts';
import { type GroupManager, isGroupCollapsed } from './GroupManager.ts';
import { createGroups } from './groups.ts';
import type { GroupRecord, Plugin } from './Plugin.ts';

/** "h1" to "h3" own what follows them, up to the next heading of the same or a higher level. */
const headings: Plugin = {
  generateGroup: ({ type }, _, next) =>
    type.startsWith('h') ? { type, data: { level: Number(type[1]) } } : next(),
  queries: {
    // The types compare as strings: "h2" > "h1" keeps an h2 inside the group of an h1, while a
    // second h2 or an h1 ends the group of an h2.
    isElementInGroup: (_, { type }: Block, group: GroupRecord) =>
      !type.startsWith('h') || type > group.type,
  },
};

const create = (type: string) =>
  Block.create({ type, data: { uuid: `${type}${Math.random()}` }, nodes: [Text.create(type)] });

function getGroupManager({ groupManager }: Controller): GroupManager {
  if (!groupManager) throw new Error('The editor has no groups');
  return groupManager;
}

function start(...types: string[]) {
  const document = Document.create({ nodes: types.map(create) });
  const controller = Controller.create({
    value: Value.create({ document }),
    plugins: [headings],
    uid: 'u1',
    enableGroups: createGroups,
  });
  const groupManager = getGroupManager(controller);
  // Looks the block up in the current document, so the same index can give another block after an
  // operation.
  const at = (index: number) => controller.value.document.assertElementByPath([index]);
  /** For each block the indexes of the owners of its groups. */
  const read = () =>
    controller.value.document.nodes
      .map((node) =>
        groupManager
          .getNodeGroups(node)
          .map(({ key }) => controller.value.document.getPath(key)?.[0])
          .join(''),
      )
      .join(' ');
  return { controller, groupManager, at, read };
}

describe('groups', () => {
  it('nest, and end where a plug-in says so', () => {
    const { read, groupManager, at } = start('p', 'h1', 'p', 'h2', 'p', 'h2', 'h1', 'p');
    // A heading is in its own group, so the h2 at 3 reads "31". The h2 at 5 ends that group but
    // stays under the h1 at 1, and the h1 at 6 ends both. The first block has no heading before it
    // and reads as an empty word.
    expect(read()).toBe(' 1 1 31 31 51 6 6');
    const group = groupManager.getGroup(at(1).key);
    // The owner is left out, and so is the paragraph at 4, which belongs directly to the h2 at 3.
    expect(group && groupManager.getNodesInGroup(at(1), group).map(({ type }) => type)).toEqual([
      'p',
      'h2',
      'h2',
    ]);
  });

  it('follow every change as if they were made anew', () => {
    // A fixed seed gives the same run each time, so a failing step can be repeated. The first draw
    // is 3 * 48271 = 144813, and 144813 % 6 = 3 picks "h1".
    let seed = 3;
    const random = (end: number) => {
      seed = (seed * 48271) % 2147483647;
      return seed % end;
    };
    const types = ['p', 'p', 'p', 'h1', 'h2', 'h3'] as const;
    const pick = () => types[random(types.length)] ?? 'p';
    const { controller, groupManager, read } = start(...Array.from({ length: 12 }, pick));
    read();
    for (let step = 0; step < 400; step += 1) {
      const { document } = controller.value;
      const { length } = document.nodes;
      const path = [random(length)];
      // Below five blocks a step can only insert, so removing and merging never empty the
      // document.
      const kind = length < 5 ? 0 : random(6);
      if (kind === 0) {
        controller.applyOperation({ type: 'insert_node', path, node: create(pick()) });
      } else if (kind === 1) {
        const node = document.assertNodeByPath(path);
        controller.applyOperation({ type: 'remove_node', path, node });
      } else if (kind === 2) {
        controller.applyOperation({ type: 'set_node', path, properties: { type: pick() } });
      } else if (kind === 3) {
        controller.applyOperation({ type: 'move_node', path, newPath: [random(length)] });
      } else if (kind === 4) {
        controller.applyOperation({ type: 'split_node', path, position: 0 });
      } else if ((path[0] ?? 0) > 0) {
        // The first block has no sibling before it to merge with, so such a step changes nothing.
        controller.applyOperation({ type: 'merge_node', path });
      }
      // The groups that followed the operation must be read before the next line makes all of them
      // anew, or the comparison would check the new ones against themselves.
      const followed = read();
      groupManager.generateAllGroups();
      // Step and kind stand in both strings only to name the failing operation in the message.
      expect(`${step} ${kind}: ${followed}`).toBe(`${step} ${kind}: ${read()}`);
    }
  });

  it('are those of a new heading, also behind a group that stays the same', () => {
    const { controller, read } = start('p', 'h2', 'h3', 'p', 'h2', 'p');
    expect(read()).toBe(' 1 21 21 4 4'.replace('21 21', '21 21'));
    // The h1 takes in all that follows, as h2 and h3 both sort after it. The last h2 keeps its own
    // group but moves from 4 to 5 and gains an outer one, so "4" becomes "51".
    controller.applyOperation({ type: 'insert_node', path: [1], node: create('h1') });
    expect(read()).toBe(' 1 21 321 321 51 51');
  });

  it('keep their data while their type stays, and notify once a flush', () => {
    const { controller, groupManager, at } = start('h1', 'p');
    let count = 0;
    groupManager.groups$.subscribe(() => {
      count += 1;
    });
    const { key } = at(0);
    groupManager.mergeGroupData(key, { ostrandGroupCollpased: true, a: 1 });
    expect(count).toBe(1);
    groupManager.setGroupData(key, { b: 1 });
    controller.applyOperation({ type: 'set_node', path: [0], properties: { data: { x: 1 } } });
    // Setting the data dropped "a" and "level" but kept the collapsed flag, and an operation that
    // changes only the block's data leaves the group's data as it was.
    expect(groupManager.getGroup(key)?.data).toEqual({ b: 1, ostrandGroupCollpased: true });
    controller.applyOperation({ type: 'set_node', path: [0], properties: { type: 'h2' } });
    // A new type starts over with generated data: "b" is gone and the group is open again.
    expect(groupManager.getGroup(key)?.data).toEqual({ level: 2, ostrandGroupCollpased: false });
    expect(count).toBe(2);
    // Both operations together bring one notification, and of two flushes in a row only one has
    // something to tell.
    controller.flush().flush();
    expect(count).toBe(3);
    expect(() => groupManager.mergeGroupData(at(1).key, {})).toThrow('has no group');
  });

  it('are folded by each user, also in the next session', () => {
    const { controller, groupManager, at } = start('h1', 'p');
    const isCollapsed = (opened = controller) => {
      const group = getGroupManager(opened).getGroup(at(0).key);
      return group && isGroupCollapsed(group);
    };
    // Nothing is stored yet, so leaving out the state means folding.
    controller.run('onAction', toggleFold({ node: at(0) }));
    expect(isCollapsed()).toBe(true);
    const reopen = (uid: string) =>
      Controller.create({
        value: controller.value,
        plugins: [headings],
        uid,
        enableGroups: createGroups,
      });
    // The fold travels in the value under the user's id: u1 finds the block folded, u2 finds it
    // open.
    expect([isCollapsed(reopen('u1')), isCollapsed(reopen('u2'))]).toEqual([true, false]);
    controller.run('onAction', GroupPlugin.actions.toggleGroupFold({ key: at(0).key }));
    expect(isCollapsed()).toBe(false);
    // The toggle before opened the group but left the stored fold in place. Passing false removes
    // that entry, which leaves the document's data empty.
    controller.run('onAction', toggleFold({ node: at(0), fold: false }));
    expect(controller.value.document.data).toEqual({});
    expect(groupManager.getNodeGroups(at(1))).toHaveLength(1);
  });
});
