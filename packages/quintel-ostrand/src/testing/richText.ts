/*
 * Builds the serializer plugins that carry headings, quotes, lists, code, links, images and marks
 * between editor values, JsonML, HTML and Markdown. Most elements come from a short format record
 * that one function expands into all the conversions; code replaces some of these, and marks work
 * on the attributes and styles of leaves. The plugins and the schema made from them are shared,
 * while the HTML parser can be chosen for each set of formats.
 */
import { Block, Element, Inline } from '../model/index.ts';
import {
  type Attributes,
  create,
  createLeafTree,
  createSchema,
  createTextTree,
  getAttributes,
  getChildren,
  getTag,
  type HtmlElement,
  type HtmlParser,
  type HtmlToJsonMLRule,
  h,
  jsonMLGetText,
  Parser,
  type SerializerPlugin,
} from '../model/serializers/index.ts';

// The plug-ins of an editor for what Markdown can write.

interface ElementFormat {
  type: string;
  /**
   * The first is used when an element's data names no tag. With more than one, the tag is kept in
   * the data.
   */
  tags: readonly string[];
  /**
   * Also decides the kind of node: "inline" makes an Inline, anything else a Block.
   */
  content: HtmlToJsonMLRule['content'];
  /** The attributes that belong to the element, by their names in HTML. */
  attributes?: readonly string[];
  isVoid?: boolean;
}

function createElementPlugin(format: ElementFormat): SerializerPlugin {
  const { type, tags, content, attributes = [], isVoid = false } = format;
  const kind = content === 'inline' ? Inline : Block;
  const read = (element: HtmlElement): Attributes =>
    Object.fromEntries(
      attributes.flatMap((name) => {
        const value = element.attributes[name];
        // Absent attributes are left out altogether, so the data gets no keys with undefined
        // values.
        return value === undefined ? [] : [[name, value]];
      }),
    );
  return {
    valueToJsonML: {
      match: (node) => node instanceof Element && node.type === type,
      convert: (node) => {
        // The tag is split off so that it is not written as an attribute: a heading with { tag:
        // 'h2' } gives ['h2', {}], a link with { href: 'x' } gives ['a', { href: 'x' }].
        const { tag = tags[0], ...data } = node instanceof Element ? node.data : {};
        return [String(tag), data];
      },
    },
    jsonMLToValue: {
      match: (tree) => tags.includes(getTag(tree)),
      convert: (tree) => {
        // Needed where the type alone does not tell the elements apart, as with h1 to h6 or ul and
        // ol. A quote gets no tag in its data.
        const tag = tags.length > 1 ? { tag: getTag(tree) } : {};
        return kind.create({ type, data: { ...getAttributes(tree), ...tag } });
      },
    },
    jsonMLToHTML: {
      name: type,
      match: (tree) => tags.includes(getTag(tree)),
      convert: (tree, path, convert) =>
        h(
          getTag(tree),
          getAttributes(tree) as Record<string, string>,
          ...getChildren(tree).map((child, index) =>
            typeof child === 'string' ? child : convert(child, [...path, index]),
          ),
        ),
    },
    htmlToJsonML: {
      match: ({ name }) => tags.includes(name),
      content,
      // Whatever HTML holds inside a void element is dropped here.
      convert: (element, children) => [element.name, read(element), ...(isVoid ? [] : children)],
    },
    schemas: { type, isBlock: content !== 'inline', isVoid },
  };
}

/** Code has no marks, and keeps its lines in every program. */
function createCodePlugin(): SerializerPlugin {
  // The conversions to and from values and the schema stay as they are; those for HTML are
  // replaced, and one for Markdown is added.
  const plugin = createElementPlugin({ type: 'code', tags: ['pre'], content: 'line' });
  return {
    ...plugin,
    jsonMLToHTML: {
      name: 'code',
      match: (tree) => getTag(tree) === 'pre',
      // The newline at the end is relied on by the Markdown rule below, which puts its closing
      // fence straight after the text.
      convert: (tree) => h('pre', {}, h('code', {}, `${jsonMLGetText(tree)}\n`)),
    },
    htmlToJsonML: {
      match: ({ name }) => name === 'pre',
      content: 'line',
      convert: (_, children) => {
        const text = children.map(jsonMLGetText).join('');
        // Joining the text of all children into a single leaf is what drops the marks.
        return ['pre', {}, createTextTree(createLeafTree(text))];
      },
    },
    htmlToMarkdown: {
      name: 'code',
      filter: 'pre',
      // Reads the node's plain text rather than the converted content, so no Markdown markers get
      // into the code. Four backticks let the code contain a line of three.
      replacement: (_, node) => `\n\n\`\`\`\`\n${node.textContent}\`\`\`\`\n\n`,
    },
  };
}

const elements: SerializerPlugin[] = [
  createElementPlugin({
    type: 'heading',
    tags: ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'],
    content: 'line',
  }),
  createElementPlugin({ type: 'quote', tags: ['blockquote'], content: 'blocks' }),
  createElementPlugin({
    type: 'list',
    tags: ['ul', 'ol'],
    content: 'blocks',
    attributes: ['start'],
  }),
  createElementPlugin({ type: 'item', tags: ['li'], content: 'blocks' }),
  createCodePlugin(),
  createElementPlugin({ type: 'rule', tags: ['hr'], content: 'blocks', isVoid: true }),
  createElementPlugin({
    type: 'link',
    tags: ['a'],
    content: 'inline',
    attributes: ['href', 'title'],
  }),
  createElementPlugin({
    type: 'image',
    tags: ['img'],
    content: 'inline',
    attributes: ['src', 'alt', 'title'],
    isVoid: true,
  }),
];

const markers: Record<string, string> = { bold: '**', italic: '*' };

const getMarks = (node: unknown): string[] => {
  // Siblings can be null or nodes without attributes; both count as having no marks.
  const style =
    (node as { getAttribute?(name: string): string | null } | null)?.getAttribute?.('style') ?? '';
  // The patterns allow no space after the colon, so they match only styles written that way.
  return [
    ...(/font-weight:bold/.test(style) ? ['bold'] : []),
    ...(/font-style:italic/.test(style) ? ['italic'] : []),
  ];
};

/** How many texts in a row, from this one on, have the mark. */
function countMarked(node: Node | null, mark: string, side: 'previousSibling' | 'nextSibling') {
  let count = 0;
  for (let each = node; each && getMarks(each).includes(mark); each = each[side]) count += 1;
  return count;
}

const marks: SerializerPlugin = {
  leaf: {
    jsonMLAttrsToStyle: (attributes, style) => ({
      ...style,
      ...(attributes.bold !== undefined && { fontWeight: 'bold' }),
      ...(attributes.italic !== undefined && { fontStyle: 'italic' }),
    }),
    // Takes either the tag or the style as a sign. Weights count as bold from 600 up, so a
    // computed "700" is recognised as well as "bold".
    htmlToJsonMLAttrs: ({ name, styleObj }) => ({
      ...((['b', 'strong'].includes(name) ||
        /^(bold|[6-9]00)$/.test(styleObj.fontWeight ?? '')) && {
        bold: {},
      }),
      ...((['i', 'em'].includes(name) || styleObj.fontStyle === 'italic') && { italic: {} }),
      ...(name === 'code' && { inlineCode: {} }),
    }),
  },
  htmlToMarkdown: {
    name: 'marks',
    filter: (node) => node.nodeName === 'SPAN',
    // Neighbouring spans share their markers: a mark is opened only if the span before lacks it
    // and closed only if the one behind does. Bold "a" followed by bold italic "b" gives "**a" and
    // "*b***", together "**a*b***".
    replacement: (content, node) => {
      const element = node as unknown as globalThis.HTMLElement;
      const own = getMarks(element);
      const isCode = element.getAttribute('data-type') === 'inlineCode';
      const text = isCode ? writeCode(element.textContent ?? '') : content;
      // Sorts from the shortest run to the longest. Forwards this tells which mark ends first,
      // backwards which one began last.
      const order = (side: 'previousSibling' | 'nextSibling') =>
        own.toSorted((a, b) => countMarked(element, a, side) - countMarked(element, b, side));
      // The mark that lasts longest has to open first to enclose the others. Reversing, instead of
      // sorting the other way, also makes marks of equal length open in the opposite order to the
      // one they close in.
      const opened = order('nextSibling')
        .reverse()
        .filter((mark) => !getMarks(element.previousSibling).includes(mark));
      // The mark opened last closes first, which keeps the markers nested.
      const closed = order('previousSibling').filter(
        (mark) => !getMarks(element.nextSibling).includes(mark),
      );
      const write = (list: string[]) => list.map((mark) => markers[mark]).join('');
      return `${write(opened)}${text}${write(closed)}`;
    },
  },
};

function writeCode(text: string): string {
  // The 0 covers text without backticks, where the fence is a single one.
  const longest = Math.max(0, ...(text.match(/`+/g) ?? []).map(({ length }) => length));
  // A fence must be longer than any run inside: "a`b" is written as "``a`b``".
  const fenceText = '`'.repeat(longest + 1);
  // A backtick at either end would merge with the fence, so a space parts them.
  const space = /^`|`$/.test(text) ? ' ' : '';
  return `${fenceText}${space}${text}${space}${fenceText}`;
}

export const richTextPlugins: readonly SerializerPlugin[] = [...elements, marks];
const richTextSchema = createSchema(richTextPlugins);
/**
 * The default makes a new parser for each call, so two sets of formats do not share one's state.
 */
export const createRichText = (parser: HtmlParser = new Parser()) =>
  create(richTextPlugins, richTextSchema, parser);
