/*
 * Checks rules at two levels: validateRules on its own, and schemas at work inside a controller.
 * The first group compares just the code of a failure, where undefined means that the node passes.
 * The repair tests build a document, let a controller with the schema take it in, and compare what
 * is left of the top level. The last test asks queries that two schemas answer between them.
 */
import { describe, expect, it } from 'vitest';
import { Block, Document, type Node, Text, Value } from '../model/index.ts';
import { Controller } from './Controller.ts';
import type { Rule, RuleOrRules, Schema } from './Plugin.ts';
import { validateRules } from './rules.ts';
import { createSchemaPlugin } from './schemaPlugin.ts';

/**
 * Strings become text children. Without further arguments the block has no children at all, which
 * differs from a block with an empty text.
 */
const block = (type: string, ...nodes: (Node | string)[]) =>
  Block.create({
    type,
    nodes: nodes.map((node) => (typeof node === 'string' ? Text.create(node) : node)),
  });
const item = (text: string) => block('item', text);
const isItem: Rule = { type: 'item' };
const isText: Rule = { klass: 'text' };

describe('rules', () => {
  // Each row holds a label, a node, its rules and the expected code. One passing rule of a list is
  // enough; if none passes, the row expects the code of the first, so an item checked against an
  // inline and then a list gives "node_klass_invalid". Groups of children are matched in order:
  // the title fills the text group, then two items meet the minimum of 2.
  it.each<[string, Node, RuleOrRules, string | undefined]>([
    ['no rule at all', item('a'), [], undefined],
    ['one of two rules', item('a'), [{ type: 'list' }, isItem], undefined],
    ['none of two rules', item('a'), [{ klass: 'inline' }, { type: 'list' }], 'node_klass_invalid'],
    ['a predicate', item('a'), { klass: (klass) => klass === 'text' }, 'node_klass_invalid'],
    ['a first child', block('list', 'a'), { first: isItem }, 'first_child_type_invalid'],
    ['a first child without children', block('list'), { first: isItem }, undefined],
    ['a last child', block('list', item('a'), 'b'), { last: isItem }, 'last_child_type_invalid'],
    [
      'too few children',
      block('list'),
      { nodes: [{ match: isItem, min: 1 }] },
      'child_min_invalid',
    ],
    [
      'too many children',
      block('list', item('a'), item('b')),
      { nodes: [{ match: isItem, max: 1 }] },
      'child_max_invalid',
    ],
    [
      'children in groups',
      block('list', 'title', item('a'), item('b')),
      {
        nodes: [
          { match: isText, min: 1, max: 1 },
          { match: isItem, min: 2 },
        ],
      },
      undefined,
    ],
    [
      'a missing group',
      block('list', item('a')),
      { nodes: [{ match: isText, min: 1 }, { match: isItem }] },
      'child_min_invalid',
    ],
    [
      'a foreign child',
      block('list', item('a'), 'b'),
      { nodes: [{ match: isItem }] },
      'child_type_invalid',
    ],
    ['no children allowed', block('list', 'a'), { nodes: [] }, 'child_unknown'],
  ])('check %s', (_, node, rule, code) => {
    expect(validateRules(node, rule)?.code).toBe(code);
  });

  it('can demand that every rule of a list passes', () => {
    const rules: Rule[] = [{ type: 'list' }, { klass: 'block' }];
    // The item passes the second rule, being a block, which would be enough by default. With
    // "every" the failed type is reported.
    expect(validateRules(item('a'), rules, [], { every: true })?.code).toBe('node_type_invalid');
    expect(validateRules(block('list'), rules, [], { every: true })).toBeUndefined();
  });
});

describe('repairs of a document', () => {
  const normalize = (schema: Schema, ...nodes: Node[]) => {
    const value = Value.create({ document: Document.create({ nodes }) });
    // The value is read right after creation, with no command or flush in between, so the repairs
    // must already be done by then.
    const { document } = Controller.create({ value, plugins: [createSchemaPlugin(schema)] }).value;
    return document.nodes.map(
      (node) => `${node instanceof Text ? 'text' : node.type} ${node.text}`,
    );
  };

  it('remove only the child that is wrong, however deep the rule looks', () => {
    const schema: Schema = {
      document: { first: { nodes: [{ match: isText, min: 1 }] } },
    };
    // The empty first paragraph breaks the nested minimum of one text. Removing it makes the
    // second paragraph the first child, which passes, so the document itself stays.
    expect(normalize(schema, block('paragraph'), block('paragraph', 'kept'))).toEqual([
      'paragraph kept',
    ]);
  });

  it('remove a block with its only text, and else the text alone', () => {
    const schema: Schema = { blocks: { list: { first: isItem } } };
    // The text "a" is the only child of its list, so the whole list goes. The other list still has
    // an item, so losing "b" is enough to make that item its first child.
    expect(normalize(schema, block('list', 'a'), block('list', 'b', item('c')))).toEqual([
      'list c',
    ]);
  });

  it('know where a block may stand', () => {
    const schema: Schema = {
      blocks: { item: { parent: { type: 'list' } }, title: { previous: { type: 'none' } } },
    };
    // The first item goes because its parent is the document, not a list. The list goes because no
    // block here has the type "none", so the title accepts no previous sibling at all; the repair
    // removes that sibling and keeps the title.
    expect(
      normalize(schema, item('a'), block('list', item('b')), block('title', 'c'), block('p', 'd')),
    ).toEqual(['title c', 'p d']);
  });

  it('use the repair of a rule, and that of the schema for what is empty', () => {
    const addBlock = () => block('paragraph', 'new');
    const schema: Schema = {
      document: { nodes: [{ min: 1 }] },
      blocks: {
        list: {
          nodes: [{ match: isItem }],
          // Changes the type of the wrong child instead of removing it, which is why the text "a"
          // survives below. The guard covers failures that concern no particular child.
          normalize: (controller, { child }) =>
            child && controller.command('setNodeByKey', child.key, { type: 'item' }),
        },
      },
      // Serves the document rule, which has no repair of its own: an empty document misses its
      // minimum of 1 and gets a new paragraph.
      normalize: (controller, { node }) =>
        controller.command('insertNodeByKey', node.key, 0, addBlock()),
    };
    expect(normalize(schema)).toEqual(['paragraph new']);
    expect(normalize(schema, block('list', block('paragraph', 'a')))).toEqual(['list a']);
  });

  it('leave the answers about elements to others where the schema has none', () => {
    const controller = Controller.create({
      plugins: [
        {
          schema: createSchemaPlugin({
            blocks: { picture: { isVoid: true }, box: { isVoid: ({ text }) => text === '' } },
          }),
        },
        { schema: createSchemaPlugin({ blocks: { table: { isEdgeSelectable: true } } }) },
      ],
    });
    const ask = (name: string, type: string) => controller.query(name, block(type, ''));
    // The block has one empty text, so the predicate for "box" holds. No schema defines
    // "toString", and a property inherited from Object must not pass for a definition, so the
    // answer is null.
    expect([ask('isVoid', 'picture'), ask('isVoid', 'box'), ask('isVoid', 'toString')]).toEqual([
      true,
      true,
      null,
    ]);
    // The first schema says nothing about tables, so the question has to reach the second one.
    expect(ask('isEdgeSelectable', 'table')).toBe(true);
  });
});
