/*
 * Provides the rules for the document and for the default block, which become the trees "root" and
 * "p" and the elements article and p. Towards the tree and back, a rule copies only the node's
 * data, as attributes, and leaves the children to the caller. Towards HTML, a rule has to convert
 * the children itself.
 */
import { Document } from '../Document.ts';
import { Block } from '../Element.ts';
import { Text } from '../Text.ts';
import { h } from './htmlNodes.ts';
import { getAttributes, getChildren, getTag } from './jsonML.ts';
import type { ConvertToHtml, SerializerPlugin } from './SerializerPlugin.ts';

export const ARTICLE_CLASS = 'quintel-article';

/**
 * Passes strings through and gives each child tree its own path: the child at index 2 of [0] gets
 * [0, 2]. Strings count in the index, too.
 */
const convertChildren = (
  tree: Parameters<ConvertToHtml>[0],
  path: readonly number[],
  convert: ConvertToHtml,
) =>
  getChildren(tree).map((child, index) =>
    typeof child === 'string' ? child : convert(child, [...path, index]),
  );

export const documentSerializer = {
  valueToJsonML: {
    match: Document.isDocument,
    // The copy keeps later changes of the tree's attributes out of the node's data.
    convert: (node) => ['root', node instanceof Document ? { ...node.data } : {}],
  },
  jsonMLToValue: {
    match: (tree) => getTag(tree) === 'root',
    convert: (tree) => Document.create({ data: getAttributes(tree) }),
  },
  jsonMLToHTML: {
    name: 'document',
    match: (tree) => getTag(tree) === 'root',
    // The class is the only attribute written; the clipboard export searches for exactly this
    // opening tag.
    convert: (tree, path, convert) =>
      h('article', { class: ARTICLE_CLASS }, ...convertChildren(tree, path, convert)),
  },
} satisfies SerializerPlugin;

/** For editors without a plug-in for paragraphs. */
export const defaultBlockSerializer = {
  valueToJsonML: {
    // Blocks of other types need a rule of a plug-in, as writing a node without a matching rule
    // throws.
    match: (node) => Block.isBlock(node) && node.type === Block.DEFAULT_TYPE,
    convert: (node) => ['p', Block.isBlock(node) ? { ...node.data } : {}],
  },
  jsonMLToValue: {
    match: (tree) => getTag(tree) === 'p',
    convert: (tree) => Block.create({ data: getAttributes(tree) }),
    // A caret needs a text.
    decorate: (node) =>
      Block.isBlock(node) && node.nodes.length === 0 ? node.set('nodes', [Text.create()]) : node,
  },
  // Paragraphs without an element of their own would run together in other programs.
  jsonMLToHTML: {
    name: 'paragraph',
    match: (tree) => getTag(tree) === 'p',
    convert: (tree, path, convert) => h('p', {}, ...convertChildren(tree, path, convert)),
  },
} satisfies SerializerPlugin;
