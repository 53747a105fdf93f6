/*
 * Converts styled text between the model, the JsonML tree and HTML. Marks become attributes of a
 * leaf and attributes become marks again, with converters from the plug-ins asked first and a
 * plain name-to-value mapping for whatever they leave. `createSerializerPlugin` collects those
 * converters once and returns a plug-in whose rules share them.
 */
import { isPlainObject } from '../ImmutableRecord.ts';
import { keyUtils } from '../keyUtils.ts';
import { Leaf } from '../Leaf.ts';
import { Mark } from '../Mark.ts';
import { Text } from '../Text.ts';
import { type HtmlElementNode, h, type StyleObject } from './htmlNodes.ts';
import {
  type ASL,
  type Attributes,
  createLeafTree,
  getAttributes,
  getChildren,
  getChildTrees,
  isTextTree,
} from './jsonML.ts';
import {
  collect,
  type LeafConverters,
  type SerializerPlugin,
  type ValueToJsonMLRule,
} from './SerializerPlugin.ts';

type Converter<Name extends keyof LeafConverters> = NonNullable<LeafConverters[Name]>;

/** A mark becomes an attribute of its name, unless a converter writes it in another way. */
export function marksToAttrs(
  marks: readonly Mark[],
  converters: readonly Converter<'markToJsonMLAttrs'>[] = [],
): Attributes {
  let attributes: Attributes = {};
  for (const mark of marks) {
    let own: Attributes | undefined;
    // The first converter with a result wins, since `??=` doesn't call the others after it. Each
    // sees the attributes gathered from the marks before this one.
    for (const convert of converters) own ??= convert(mark, attributes);
    attributes = { ...attributes, ...(own ?? { [mark.type]: { ...mark.data } }) };
  }
  // Comes last, so that no mark can replace the type that tells a leaf from other trees.
  return { ...attributes, 'data-type': 'leaf' };
}

export function attrsToMarks(
  attributes: Attributes,
  converters: readonly Converter<'jsonMLAttrsToMarks'>[] = [],
): Mark[] {
  const names = Object.keys(attributes);
  // Most text is plain.
  if (names.length === 0 || (names.length === 1 && names[0] === 'data-type')) return [];
  // Every converter sees all attributes and names the keys it has used up; only the remaining ones
  // become marks by name. Without converters, `{ bold: {}, size: 12 }` gives `bold` with empty
  // data and `size` with `{ value: 12 }`.
  const results = converters.flatMap((convert) => convert(attributes) ?? []);
  const consumed = new Set(['data-type', ...results.flatMap(({ keys }) => keys)]);
  const others = Object.entries(attributes)
    .filter(([name]) => !consumed.has(name))
    .map(([type, value]) => Mark.create({ type, data: isPlainObject(value) ? value : { value } }));
  return [...results.flatMap(({ marks }) => marks), ...others];
}

/** Other programs drop spaces at the edges and beside other spaces, unless they are no-break ones. */
const keepSpaces = (text: string) =>
  text.replace(/^ | (?= )| $/g, '\u00a0').replaceAll('\t', '\u00a0\u00a0\u00a0\u00a0');

export function createLeafToElement(converters: readonly Converter<'jsonMLAttrsToStyle'>[] = []) {
  return (tree: ASL, _path: readonly number[] = []): HtmlElementNode => {
    const attributes = getAttributes(tree);
    const text = String(tree[2] ?? '');
    let style: StyleObject = {};
    // Each converter gets the style of the one before and returns the whole new style, so it must
    // pass on what it wants to keep. The copies keep its changes away from the tree.
    for (const convert of converters) style = convert({ ...attributes }, { ...style });
    const type = attributes.inlineCode ? 'inlineCode' : 'text';
    // Splitting comes first, so that spaces at the edges of each line are kept, not just those of
    // the whole text.
    const lines = text.split('\n').map(keepSpaces);
    // A break stands before each line but the first: `a\nb` gives `a`, a `br` and `b`.
    const content = lines.flatMap((line, index) => (index > 0 ? [h('br'), line] : [line]));
    return h('span', { 'data-type': type, style }, ...content);
  };
}

/** Texts with their marks, as the plug-ins want these written. */
export function createSerializerPlugin(plugins: readonly SerializerPlugin[]) {
  const leaves = collect(plugins, 'leaf');
  const pick = <Name extends keyof LeafConverters>(name: Name) =>
    leaves.flatMap((leaf) => (leaf[name] ? [leaf[name] as Converter<Name>] : []));
  const toAttributes = pick('markToJsonMLAttrs');
  const toMarks = pick('jsonMLAttrsToMarks');
  const readElement = pick('htmlToJsonMLAttrs');
  const leafToElement = createLeafToElement(pick('jsonMLAttrsToStyle'));
  /** The leaves of a long paste share a few attributes. */
  const knownMarks = new WeakMap<Attributes, Leaf['marks']>();
  const toLeaf = (tree: ASL): Leaf => {
    const attributes = getAttributes(tree);
    const text = String(tree[2] ?? '');
    const known = knownMarks.get(attributes);
    // Leaves with the same attributes object share one list of marks, so the converters run once
    // for them.
    if (known) return new Leaf({ text, marks: known });
    const leaf = Leaf.create({ text, marks: attrsToMarks(attributes, toMarks) });
    // Only frozen attributes are remembered, because others could change later and leave outdated
    // marks under the same key.
    if (Object.isFrozen(attributes)) knownMarks.set(attributes, leaf.marks);
    return leaf;
  };
  const valueToJsonML: ValueToJsonMLRule = {
    match: Text.isText,
    // A node that matches without being an instance of `Text` gives a text without leaves.
    convert: (node) => [
      'span',
      { 'data-type': 'text' },
      ...(node instanceof Text ? node.leaves : []).map(({ text, marks }) =>
        createLeafTree(text, marksToAttrs(marks, toAttributes)),
      ),
    ],
  };
  return {
    valueToJsonML,
    jsonMLToValue: {
      name: 'text',
      match: isTextTree,
      convert: (tree) => {
        const trees = getChildTrees(tree);
        if (trees.length === 0) return Text.create();
        return new Text({ key: keyUtils.create(), leaves: trees.map(toLeaf) });
      },
    },
    jsonMLToHTML: {
      name: 'text',
      match: isTextTree,
      // The index counts only the trees, as strings are filtered out before it is added to the
      // path.
      convert: (tree, path) =>
        getChildren(tree)
          .filter((child) => typeof child !== 'string')
          .map((leaf, index) => leafToElement(leaf, [...path, index])),
    },
    valueToText: { match: Text.isText, convert: (node) => node.text },
    leaf: {
      htmlToJsonMLAttrs: (element) => {
        const all = readElement.map((convert) => convert(element));
        const isCode = element.attributes['data-type'] === 'inlineCode';
        // Later converters override earlier ones on the same key, and those without a result add
        // nothing. The `inlineCode` entry brings back what `createLeafToElement` wrote as the
        // `data-type`.
        return Object.assign(isCode ? { inlineCode: {} } : {}, ...all);
      },
    },
  } satisfies SerializerPlugin;
}
