/*
 * Builds the converters between nodes and the JsonML tree out of the plug-ins' rules. For each
 * node or tree the first matching rule converts the item alone, and the converter recurses to add
 * the children. Reading a whole value then wraps the document and, unless told otherwise, repairs
 * it through a short-lived controller. The asynchronous variant exists for writing only and
 * follows the same steps, awaiting each rule.
 */
import { Controller, createSchemaPlugin } from '../../engine/index.ts';
import { Document } from '../Document.ts';
import { Element, type Node } from '../Element.ts';
import { SerializerError } from '../errors.ts';
import { Value } from '../Value.ts';
import { defaultBlockSerializer, documentSerializer } from './builtInSerializers.ts';
import {
  type ASL,
  createParagraphTree,
  createTextTree,
  getChildren,
  getChildTrees,
  isElementTree,
} from './jsonML.ts';
import { createSerializerPlugin } from './leaf.ts';
import { collect, type Schema, type SerializerPlugin } from './SerializerPlugin.ts';

export type NodeToJsonML = (node: Node) => ASL;
export type JsonMLToNode = (tree: ASL, parent?: ASL) => Node;

/**
 * Reduces a node to its class and type, so that an error message does not contain the whole
 * subtree.
 */
const describeNode = (node: Node) => {
  const { klass, type } = node.toJSON() as { klass?: string; type?: string };
  return JSON.stringify({ klass, type });
};

/** Appends what the children became: nothing, one tree, or several. */
function appendChildren(tree: ASL, children: readonly ASL[]): ASL {
  // A child that is an element tree is added as one item, while any other array is spread: an
  // empty one adds nothing, and a split node's list of two paragraphs adds both as siblings.
  return [...tree, ...children.flatMap((child) => (isElementTree(child) ? [child] : child))] as ASL;
}

export function createNodeToJsonML(plugins: readonly SerializerPlugin[]): NodeToJsonML {
  const rules = collect(plugins, 'valueToJsonML');
  return function nodeToJsonML(given): ASL {
    const rule = rules.find((each) => each.match(given));
    if (!rule) throw new Error(`Cannot find any rule which match ${describeNode(given)}`);
    // The rule is chosen by the given node, but conversion, splitting and children use the
    // decorated one.
    const node = rule.decorate?.(given) ?? given;
    const tree = rule.convert(node) as ASL | undefined;
    if (!tree) throw new Error(`Invalid JsonML! JsonML is ${describeNode(given)}`);
    // Returning before the children are visited drops the whole subtree, not just the node.
    if (tree.length === 0) return tree;
    const parts = rule.split?.(node) ?? [];
    // The parts replace the converted tree and go through the rule search again. A rule's split
    // therefore has to return nothing for its own parts at some point, or the recursion does not
    // end.
    if (parts.length > 0) return appendChildren([], parts.map(nodeToJsonML));
    return node instanceof Element ? appendChildren(tree, node.nodes.map(nodeToJsonML)) : tree;
  };
}

/** The same with rules that may need time, such as for uploading a picture. */
function createAsyncNodeToJsonML(plugins: readonly SerializerPlugin[]) {
  const rules = collect(plugins, 'valueToJsonML');
  return async function asyncNodeToJsonML(given: Node): Promise<ASL> {
    const rule = rules.find((each) => each.match(given));
    if (!rule) throw new Error(`Cannot find any rule which match ${describeNode(given)}`);
    const node = (await rule.decorate?.(given)) ?? given;
    // Awaiting a plain value yields that value, so synchronous rules work here unchanged.
    const tree = (await rule.convert(node)) as ASL | undefined;
    if (!tree) throw new Error(`Invalid JsonML! JsonML is ${describeNode(given)}`);
    if (tree.length === 0) return tree;
    const parts = (await rule.split?.(node)) ?? [];
    if (parts.length > 0)
      return appendChildren([], await Promise.all(parts.map(asyncNodeToJsonML)));
    if (!(node instanceof Element)) return tree;
    // Children are converted concurrently, yet keep their order in the result. If one fails, the
    // whole conversion is rejected.
    return appendChildren(tree, await Promise.all(node.nodes.map(asyncNodeToJsonML)));
  };
}

export function createJsonMLToNode(plugins: readonly SerializerPlugin[]): JsonMLToNode {
  const rules = collect(plugins, 'jsonMLToValue');
  return function jsonMLToNode(tree, parent): Node {
    // Rules also see the parent tree, which is undefined at the root, so the same tag can become
    // different nodes in different places.
    const rule = rules.find((each) => each.match(tree, parent));
    if (!rule) {
      throw new SerializerError(
        'jsonMLToNode',
        `Cannot find any rule which match ${JSON.stringify(tree, null, 2)}`,
      );
    }
    let node = rule.convert(tree, parent);
    if (node instanceof Element) {
      // The converted children are set before decorate runs, which lets a rule react to them, as
      // the default paragraph does when it has none.
      node = node.withChildren(getChildTrees(tree).map((child) => jsonMLToNode(child, tree)));
    }
    return rule.decorate?.(node) ?? node;
  };
}

export interface JsonMLToValueOptions {
  /** Repairs the document by what every editor demands. */
  normalize?: boolean;
  /** Repairs it by the schema. */
  strict?: boolean;
}

export function createJsonMLToValue(jsonMLToNode: JsonMLToNode, strictSchema: Schema = {}) {
  const schemaPlugin = createSchemaPlugin(strictSchema);
  return function jsonMLToValue(
    tree: ASL,
    { normalize = true, strict = false }: JsonMLToValueOptions = {},
  ): Value {
    // A root without children gets a paragraph with a text. The spread builds a new array, so the
    // caller's tree stays unchanged.
    const isEmpty = getChildren(tree).length === 0;
    const document = jsonMLToNode(
      isEmpty ? [...tree, createParagraphTree(createTextTree())] : tree,
    );
    if (!Document.isDocument(document)) {
      throw new SerializerError(
        'jsonMLToValue',
        `Invalid jsonML, expect a document at the root of jsonML, but received ${JSON.stringify(tree, null, 2)}`,
      );
    }
    const value = Value.create({ document });
    // Strict alone is enough to need a controller; only with both options off is the document
    // returned as it was read.
    if (!normalize && !strict) return value;
    const plugins = strict ? [schemaPlugin] : [];
    // The repair takes place while the controller is created, since nothing else runs on it before
    // its value is taken. The schema joins in only when strict is set.
    const controller = Controller.create({ value, plugins });
    controller.destroy();
    return controller.value;
  };
}

export const createValueToJsonML = (nodeToJsonML: NodeToJsonML) => (value: Value) =>
  nodeToJsonML(value.document);

export const createAsyncValueToJsonML =
  (asyncNodeToJsonML: (node: Node) => Promise<ASL>) => (value: Value) =>
    asyncNodeToJsonML(value.document);

/**
 * The order decides, since the first match wins: no plug-in can take over the document here, but a
 * plug-in's own paragraph rule comes before the default one.
 */
const getRules = (plugins: readonly SerializerPlugin[]) => [
  documentSerializer,
  createSerializerPlugin(plugins),
  ...plugins,
  defaultBlockSerializer,
];

/** Converts documents, and the nodes of operations, to and from the tree of all formats. */
export function createBase(plugins: readonly SerializerPlugin[], schema?: Schema) {
  // Both directions use one list of rules, so that what one writes the other can read.
  const rules = getRules(plugins);
  const jsonMLToNode = createJsonMLToNode(rules);
  const nodeToJsonML = createNodeToJsonML(rules);
  return {
    jsonMLToValue: createJsonMLToValue(jsonMLToNode, schema),
    valueToJsonML: createValueToJsonML(nodeToJsonML),
    jsonMLToNode,
    nodeToJsonML,
  };
}

export function createAsync(plugins: readonly SerializerPlugin[]) {
  const asyncNodeToJsonML = createAsyncNodeToJsonML(getRules(plugins));
  return { asyncNodeToJsonML, asyncValueToJsonML: createAsyncValueToJsonML(asyncNodeToJsonML) };
}

export type BaseSerializer = ReturnType<typeof createBase>;
