/*
 * Turns a schema into a plugin that answers queries about nodes and finds the repair for a broken
 * rule. An entry is looked up by the node's class and type, and `validateRules` does the checking.
 * Rules about parents and siblings are collected once, because a child's entry can make demands on
 * a node with a different entry. Validation yields a function, and the repair starts when that
 * function is called with a controller.
 */
import { Block, Document, Element, type Node } from '../model/index.ts';
import type { Normalizer, Plugin, Rule, Schema, SchemaEntry, Table } from './Plugin.ts';
import { createQueriesPlugin } from './pluginFactories.ts';
import { defaultNormalize, validateRules } from './rules.ts';

/** Whether an empty element, such as the document or a cell, only lacks a paragraph. */
function isValidWithParagraph(node: Node, rule: Rule, rules: readonly Rule[]): boolean {
  if (!(node instanceof Element) || node.nodes.length > 0) return false;
  return !validateRules(node.set('nodes', [Block.createDefaultBlock()]), rule, rules);
}

/** Answers what a schema says about elements, and repairs nodes that break its rules. */
export function createSchemaPlugin(schema: Schema): Plugin {
  const { document, blocks = {}, inlines = {} } = schema;
  // Looking at own properties keeps a type such as `constructor` from finding something inherited.
  const getOwn = (table: Table<SchemaEntry>, type: string) =>
    Object.hasOwn(table, type) ? table[type] : undefined;
  const getEntry = (node: Node): SchemaEntry | undefined => {
    if (node instanceof Document) return document;
    if (!(node instanceof Element)) return undefined;
    return getOwn(node.isBlock ? blocks : inlines, node.type);
  };
  // The entry is spread last, so a `match` of its own replaces the one built from its type.
  const toRules = (table: Table<SchemaEntry>, klass: 'block' | 'inline') =>
    Object.entries(table).map(([type, entry]) => ({ match: { klass, type }, ...entry }));
  const all: Rule[] = [...toRules(blocks, 'block'), ...toRules(inlines, 'inline')];
  const rules = all.filter(({ parent, previous, next }) => parent || previous || next);

  const getNormalizer = (node: Node): Normalizer | undefined => {
    const entry = getEntry(node);
    // An element without an entry still has to be checked if such rules exist, since its children
    // may demand something of it.
    if (!entry && (!(node instanceof Element) || rules.length === 0)) return undefined;
    const error = validateRules(node, entry ?? {}, rules);
    if (!error) return undefined;
    const isLacking =
      error.code === 'child_min_invalid' && isValidWithParagraph(error.node, error.rule, rules);
    // The broken rule's own repair comes first. The schema's is used if one default block would
    // make the empty element valid, and the default removal otherwise.
    const repair = error.rule.normalize ?? (isLacking ? schema.normalize : undefined);
    return (controller) => (repair ?? defaultNormalize)(controller, error);
  };

  return {
    ...createQueriesPlugin({
      isVoid: (_, node: Node) => {
        const isVoid = node && getEntry(node)?.isVoid;
        return typeof isVoid === 'function' ? isVoid(node) : isVoid;
      },
      isEdgeSelectable: (_, node: Node) => node && getEntry(node)?.isEdgeSelectable,
      isSideSelectable: (_, node: Node) => node && getEntry(node)?.isSideSelectable,
      // Tries the child as the only one. Errors about its class, type or parent count;
      // `child_min_invalid` and `child_max_invalid` do not, as they depend on siblings. A parent
      // without an entry accepts anything.
      isValidChild: (_, parent: Element, child: Node) => {
        const entry = getEntry(parent);
        const error = entry && validateRules(parent.set('nodes', [child]), entry, rules);
        return !/^(child_(klass|type|unknown)|parent_)/.test(error?.code ?? '');
      },
    }),
    key: 'ostrand:schema',
    normalizeNode: (node, _, next) => getNormalizer(node) ?? next(),
  };
}
