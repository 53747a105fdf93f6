/*
 * Turns plain text into the exchange tree and values into plain text. Reading makes a paragraph of
 * each normalized line; writing runs the `before` hooks on the value, converts its top-level nodes
 * and joins the results. Both ways the first matching rule decides, so the order of the rules
 * matters.
 */
import { Block, type Node } from '../Element.ts';
import { normalizeText } from '../textUtils.ts';
import type { Value } from '../Value.ts';
import type { BaseSerializer } from './base.ts';
import { documentSerializer } from './builtInSerializers.ts';
import { type ASL, createLeafTree, createParagraphTree, createTextTree } from './jsonML.ts';
import { createSerializerPlugin } from './leaf.ts';
import { collect, type SerializerPlugin } from './SerializerPlugin.ts';

/** Each line becomes a paragraph. */
export function createTextToJsonML(plugins: readonly SerializerPlugin[]) {
  const rules = collect(plugins, 'textToJsonML');
  return function textToJsonML(text: string): ASL {
    const paragraphs = normalizeText(text)
      .split('\n')
      .map((line) => {
        const rule = rules.find((each) => each.match(line));
        // A rule that returns nothing leaves its paragraph without children.
        const children = rule ? (rule.convert(line) ?? []) : [createTextTree(createLeafTree(line))];
        return createParagraphTree(...children);
      });
    return ['root', {}, ...paragraphs];
  };
}

export function createNodeToText(plugins: readonly SerializerPlugin[]) {
  const rules = collect(plugins, 'valueToText');
  return function nodeToText(node: Node): string {
    const rule = rules.find((each) => each.match(node));
    // The rule gets this function too, so that it can convert child nodes by the same rules.
    if (rule) return rule.convert(node, nodeToText);
    // Without a rule a block gives its whole text at once, and rules for its children aren't
    // asked.
    return `${node.text}${Block.isBlock(node) ? '\n' : ''}`;
  };
}

export function createValueToText(
  nodeToText: (node: Node) => string,
  before: (value: Value) => Value = (value) => value,
) {
  // Each block ends with a line feed, so one is cut at the end: the paragraphs "a" and "" give
  // "a\n\n" and then "a\n".
  return (value: Value): string =>
    before(value)
      .document.nodes.map(nodeToText)
      .join('')
      .replace(/\n$/, '')
      // Tables from spreadsheets are full of tabs, which are slow to render.
      .replace(/\t+/g, '    ');
}

export function createText(plugins: readonly SerializerPlugin[], base: BaseSerializer) {
  const rules = [createSerializerPlugin(plugins), ...plugins, documentSerializer];
  const hooks = collect(rules, 'valueToText').flatMap((rule) => rule.hooks?.before ?? []);
  const nodeToText = createNodeToText(rules);
  const textToJsonML = createTextToJsonML(rules);
  return {
    textToJsonML,
    textToValue: (text: string) => base.jsonMLToValue(textToJsonML(text)),
    valueToText: createValueToText(nodeToText, (value) =>
      hooks.reduce((current, hook) => hook(current), value),
    ),
    nodeToText,
  };
}
