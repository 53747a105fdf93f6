/*
 * Turns short markup into editor values with a selection, and values back into the same markup, so
 * that tests can compare strings. The parser keeps a stack of open tags; a closing tag makes its
 * collected children into an element and hands it to the tag around it. Caret and selection
 * markers are noted by node key on the way and become the selection once the document is complete.
 * The plugin, schema and serializer at the module's level describe the same elements to an editor,
 * so the type lists and the schema's flags have to agree.
 */
import { Parser } from 'htmlparser2';
import type { Plugin } from '../engine/index.ts';
import {
  type AnyPoint,
  Block,
  Document,
  Element,
  Inline,
  Leaf,
  type Node,
  Selection,
  Text,
  Value,
} from '../model/index.ts';
import {
  createSchema,
  getAttributes,
  getTag,
  type SerializerPlugin,
} from '../model/serializers/index.ts';

/**
 * Documents for tests, written as markup: `<p>on[e <b>b</b><m>@Ann</m></p><picture/>]`. "|" is a
 * caret; "[" and "]" are the start and end of a selection, swapped for one that runs backwards.
 * Between blocks they stand for the edge of the picture or container before or behind them.
 */
const blockTypes: Record<string, string> = { p: 'paragraph' };
const inlineTypes = ['a', 'm', 'label'];
const voidTypes = ['picture', 'm'];
const selectableTypes = ['table', 'code'];

/**
 * Decides whether a marker behind a block belongs to that block. Mentions are in voidTypes, too,
 * but as inlines they fail the Block check.
 */
const isSelectable = (node: Node | undefined): node is Element =>
  node instanceof Block && [...voidTypes, ...selectableTypes].includes(node.type);

/** Answers what commands ask about the elements of the markup. */
export const markupPlugin: Plugin = {
  queries: {
    isVoid: (_, node: Node) => node instanceof Element && voidTypes.includes(node.type),
    isEdgeSelectable: (_, node: Node) =>
      node instanceof Element && selectableTypes.includes(node.type),
    isTablePart: (_, node: Node) => node instanceof Element && ['row', 'cell'].includes(node.type),
  },
};

/**
 * A tag that is still open. Its element is made only when it closes, because the children decide
 * whether texts have to be filled in.
 */
interface Frame {
  name: string;
  nodes: Node[];
  /** Markers between blocks that wait for the node behind them. */
  waiting: string[];
}

export function parseMarkup(markup: string): Value {
  const root: Frame = { name: '', nodes: [], waiting: [] };
  const stack = [root];
  const points: Record<string, AnyPoint | { key: string; offset: number }> = {};
  let isBold = false;

  // Goes through Selection.create to get a real point from a key and an edge.
  const setEdge = (marker: string, node: Element, edge: 'before' | 'after') => {
    points[marker] = Selection.create({
      anchor: { key: node.key, edge },
      focus: { key: node.key, edge },
    }).anchor;
  };
  const add = (frame: Frame, node: Node) => {
    // Emptying the list while reading it keeps a marker from being set again on the next node.
    for (const marker of frame.waiting.splice(0)) {
      if (node instanceof Element) setEdge(marker, node, 'before');
    }
    frame.nodes.push(node);
  };
  // Adds to the text at the end of the frame, if there is one, so that "one <b>b</b>" becomes one
  // text with two leaves instead of two texts.
  const addText = (frame: Frame, text: string) => {
    const last = frame.nodes.at(-1);
    const old = last instanceof Text ? last : Text.create({ leaves: [] });
    let content = '';
    for (const character of text) {
      if ('|[]'.includes(character)) {
        // Counts what the text already holds as well as the new characters: in "one <b>b|</b>"
        // that is 4 + 1 = 5. The marker itself is left out of the content.
        points[character] = { key: old.key, offset: old.text.length + content.length };
      } else content += character;
    }
    const leaf = Leaf.create({ text: content, marks: isBold ? ['bold'] : [] });
    // Points noted earlier refer to the old text's key, so the text is extended with set rather
    // than created anew.
    const node = old.set('leaves', [...old.leaves, leaf]);
    if (last instanceof Text) frame.nodes.pop();
    frame.nodes.push(node);
  };

  const parser = new Parser(
    {
      onopentag(name) {
        // Bold is a mark and not an element, so it opens no frame and only affects the leaves
        // added until it closes.
        if (name === 'b') isBold = true;
        else stack.push({ name, nodes: [], waiting: [] });
      },
      ontext(text) {
        const frame = stack.at(-1) ?? root;
        // The root counts as between blocks from the start, another frame as soon as it holds a
        // block.
        const isBetweenBlocks = frame === root || frame.nodes.some(Block.isBlock);
        if (!isBetweenBlocks) {
          addText(frame, text);
          return;
        }
        const previous = frame.nodes.at(-1);
        for (const marker of text.trim()) {
          // In "<picture/>|<p>a</p>" the caret goes behind the picture. In "<p>a</p>|<picture/>"
          // the paragraph cannot take it, so it waits and ends up before the picture.
          if (isSelectable(previous)) setEdge(marker, previous, 'after');
          else frame.waiting.push(marker);
        }
      },
      onclosetag(name) {
        if (name === 'b') {
          isBold = false;
          return;
        }
        // The frame has to be off the stack before the parent is looked up, as the parent is then
        // the top one.
        const { nodes } = stack.pop() ?? root;
        const parent = stack.at(-1) ?? root;
        // A picture stays without children; other elements without blocks get their texts, so
        // "<p></p>" holds an empty one for a caret.
        const isLine = !nodes.some(Block.isBlock) && name !== 'picture';
        const children = isLine ? withTexts(nodes) : nodes;
        const type = blockTypes[name] ?? name;
        const kind = inlineTypes.includes(name) ? Inline : Block;
        add(parent, kind.create({ type, nodes: children }));
      },
    },
    { xmlMode: true },
  );
  parser.end(markup);

  const document = Document.create({ nodes: root.nodes });
  // A "|" serves as both ends. If either end is missing, the value is created without a given
  // selection.
  const anchor = points['|'] ?? points['['];
  const focus = points['|'] ?? points[']'];
  return Value.create({ document, ...(anchor && focus && { selection: { anchor, focus } }) });
}

/** With a text on both sides of each inline. */
function withTexts(nodes: readonly Node[]): Node[] {
  const result: Node[] = [];
  for (const node of nodes) {
    // A link alone becomes an empty text, the link and an empty text; two links in a row share the
    // one between them.
    if (node instanceof Inline && !(result.at(-1) instanceof Text)) result.push(Text.create());
    result.push(node);
  }
  if (!(result.at(-1) instanceof Text)) result.push(Text.create());
  return result;
}

/** The markup of a value. Texts that should have been one are parted by "·". */
export function showMarkup({ document, selection }: Value): string {
  const { anchor, focus, isCollapsed } = selection;
  const getMarkers = (isHere: (point: AnyPoint) => boolean) => {
    if (isCollapsed) return isHere(anchor) ? '|' : '';
    // For a backward selection the focus is reached first, so "]" appears before "[".
    return `${isHere(anchor) ? '[' : ''}${isHere(focus) ? ']' : ''}`;
  };
  const showText = ({ key, text, leaves }: Text) => {
    let shown = '';
    let offset = 0;
    for (const leaf of leaves) {
      const isBold = leaf.marks.some(({ type }) => type === 'bold');
      let content = '';
      for (const character of leaf.text) {
        // Markers are written before the character at their offset, so a point between two leaves
        // shows in the later one: with "a" plain and "b" bold, offset 1 gives "a<b>|b</b>".
        content += getMarkers(
          (point) => point.isTextPoint && point.key === key && point.offset === offset,
        );
        content += character;
        offset += character.length;
      }
      // The end of the text has no character behind it. Checking for the last leaf keeps the
      // marker from appearing twice when that leaf is empty.
      if (offset === text.length && leaf === leaves.at(-1)) {
        content += getMarkers(
          (point) => point.isTextPoint && point.key === key && point.offset === offset,
        );
      }
      shown += isBold ? `<b>${content}</b>` : content;
    }
    return shown;
  };
  const show = (node: Node): string => {
    if (node instanceof Text) return showText(node);
    const name = Object.keys(blockTypes).find((key) => blockTypes[key] === node.type) ?? node.type;
    const content = showAll(node.nodes);
    // An empty paragraph keeps both its tags; only an empty picture is written as one.
    const element = content || name !== 'picture' ? `<${name}>${content}</${name}>` : `<${name}/>`;
    const at = (edge: string) =>
      getMarkers((point) => point.isEdgePoint && point.key === node.key && point.edge === edge);
    return `${at('before')}${element}${at('after')}`;
  };
  const showAll = (nodes: readonly Node[]) =>
    nodes
      .map((node, index) => {
        // Neighbouring texts would look like one in the output, so the dot makes a missing merge
        // fail the comparison.
        const isParted = node instanceof Text && nodes[index - 1] instanceof Text;
        return `${isParted ? '·' : ''}${show(node)}`;
      })
      .join('');
  // A point on the document itself lies in none of the nodes below and is written in front of
  // them.
  const documentEdge = getMarkers((point) => point.key === document.key);
  return `${documentEdge}${showAll(document.nodes)}`;
}

const lines = ['paragraph', 'h', 'code'];
const blocks = [...lines, 'quote', 'list', 'todos', 'table', 'picture'];
/**
 * The rule for containers: at least one child, and only blocks of the given types.
 */
const hold = (type: readonly string[]) => ({
  nodes: [{ match: { klass: 'block' as const, type }, min: 1 }],
});
const line = {
  nodes: [{ match: [{ klass: 'text' as const }, { klass: 'inline' as const }], min: 1 }],
};

/** What the markup can hold. */
export const markupSchema = createSchema([
  {
    schemas: [
      { type: 'document', schema: hold(blocks) },
      ...['quote', 'cell', 'item'].map((type) => ({ type, schema: hold(blocks) })),
      { type: 'list', schema: hold(['item']) },
      { type: 'todos', schema: hold(['todo']) },
      { type: 'table', isEdgeSelectable: true, schema: hold(['row']) },
      { type: 'row', schema: hold(['cell']) },
      { type: 'picture', isVoid: true, schema: { nodes: [] } },
      { type: 'code', isEdgeSelectable: true, schema: line },
      ...['paragraph', 'h', 'todo'].map((type) => ({ type, schema: line })),
      { type: 'a', isBlock: false, schema: line },
      {
        type: 'm',
        isBlock: false,
        isVoid: true,
        schema: { nodes: [{ match: { klass: 'text' } }] },
      },
    ],
  },
]);

/** Writes any element under its kind and type. */
export const markupSerializer: SerializerPlugin = {
  valueToJsonML: {
    match: (node) => node instanceof Element,
    // A quote becomes "block:quote" with a copy of its data. The kind is part of the tag because
    // reading it back has to choose between Inline and Block.
    convert: (node) => [
      `${node.isInline ? 'inline' : 'block'}:${node instanceof Element ? node.type : ''}`,
      node instanceof Element ? { ...node.data } : {},
    ],
  },
  jsonMLToValue: {
    match: (tree) => /^(inline|block):/.test(getTag(tree)),
    convert: (tree) => {
      const [kind, type = ''] = getTag(tree).split(':');
      return (kind === 'inline' ? Inline : Block).create({ type, data: getAttributes(tree) });
    },
  },
};
