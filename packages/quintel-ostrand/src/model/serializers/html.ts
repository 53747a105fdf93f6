/*
 * Writes trees as HTML, reads HTML back into values, and prepares the HTML of a copy. Writing runs
 * the hooks over the whole tree, then lets the first matching rule convert each tree, and renders
 * the result to a string. The clipboard variant converts the value to a tree once, and puts that
 * same tree as JSON into the rendered HTML.
 */
import type { Value } from '../Value.ts';
import type { BaseSerializer } from './base.ts';
import { ARTICLE_CLASS, defaultBlockSerializer, documentSerializer } from './builtInSerializers.ts';
import { DATA_CLIPBORAD_OSTRAND } from './clipboardTree.ts';
import { type HtmlNode, h, renderHtml } from './htmlNodes.ts';
import { createHtmlToJsonML, type HtmlParser } from './htmlReader.ts';
import { type ASL, getChildren } from './jsonML.ts';
import { createSerializerPlugin } from './leaf.ts';
import { collect, type JsonMLToHTMLRule, type SerializerPlugin } from './SerializerPlugin.ts';

/** Replacements of single members of the rules, by the names of the rules. */
export type HtmlConfigs = Readonly<Record<string, Partial<JsonMLToHTMLRule>>>;

export function jsonMLToHTML(
  props: { rules: readonly JsonMLToHTMLRule[] },
  tree: ASL,
  path: readonly number[] = [],
): HtmlNode {
  // Hands the same rules down, so replaced members apply at every depth.
  const convert = (child: ASL, childPath: readonly number[]) =>
    jsonMLToHTML(props, child, childPath);
  const rule = props.rules.find((each) => each.match(tree));
  if (rule) return rule.convert(tree, path, convert);
  // A tree without a rule loses its own element but keeps its content, as a list of the converted
  // children.
  return getChildren(tree).map((child, index) =>
    typeof child === 'string' ? child : convert(child, [...path, index]),
  );
}

export function createJsonMLToHTML(plugins: readonly SerializerPlugin[]) {
  const ownRules = collect(plugins, 'jsonMLToHTML');
  // Hooks are gathered from the plug-ins' rules once, so a replacement passed with a call does not
  // change them.
  const hooks = ownRules.flatMap(({ hooks }) => hooks?.before ?? []);
  return (content: ASL, configs: HtmlConfigs = {}): string => {
    // Only named rules can be replaced, and the spread keeps the members that a config leaves out.
    // Checking own keys prevents a rule named "toString" from picking up an inherited member.
    const rules = ownRules.map((rule) =>
      rule.name && Object.hasOwn(configs, rule.name) ? { ...rule, ...configs[rule.name] } : rule,
    );
    const prepared = hooks.reduce((current, hook) => hook(current), content);
    return renderHtml(jsonMLToHTML({ rules }, prepared));
  };
}

export function createHtml(
  plugins: readonly SerializerPlugin[],
  base: BaseSerializer,
  parser: HtmlParser,
) {
  // Unlike in the base converters, plug-ins come before the document's rule here, so one may write
  // the root differently.
  const rules = [
    createSerializerPlugin(plugins),
    ...plugins,
    documentSerializer,
    defaultBlockSerializer,
  ];
  const toHtml = createJsonMLToHTML(rules);
  const htmlToJsonML = createHtmlToJsonML(rules, parser);
  return {
    htmlToJsonML,
    // HTML from elsewhere can nest elements in any way, so the result is repaired by the schema.
    htmlToValue: (html: string) => base.jsonMLToValue(htmlToJsonML(html), { strict: true }),
    jsonMLToHTML: toHtml,
    valueToHTML: (value: Value) => toHtml(base.valueToJsonML(value)),
  };
}

export type HtmlSerializer = ReturnType<typeof createHtml>;

/**
 * Without a navigator, as on some servers, the empty user agent counts as no phone.
 */
const isMobileDevice = () =>
  /Android|iPhone|iPad|iPod/i.test(globalThis.navigator?.userAgent ?? '');

/** The HTML for the clipboard, which also carries the tree that it was written from. */
export function getHtmlFromValue(
  serializer: Pick<BaseSerializer, 'valueToJsonML'> & Pick<HtmlSerializer, 'jsonMLToHTML'>,
  value: Value,
  { isMobile = isMobileDevice() }: { isMobile?: boolean } = {},
): string {
  const tree = serializer.valueToJsonML(value);
  const html = serializer.jsonMLToHTML(tree);
  // Leaves out the closing bracket so that attributes can follow. If the root was written with
  // another opening tag, neither replacement below matches and the HTML stays without the tree.
  const start = `<article class="${ARTICLE_CLASS}"`;
  const attribute = { [DATA_CLIPBORAD_OSTRAND]: JSON.stringify(tree) };
  if (isMobile) {
    // Phones keep only the HTML of a copy, and strip the article's attributes.
    const carrier = renderHtml(h('image', { ...attribute, style: { userSelect: 'none' } }));
    // The replacement is a function because the JSON may contain sequences such as "$&", which a
    // replacement string would expand.
    return html.replace(`${start}>`, () => `${start}>${carrier}`);
  }
  // Renders an empty article to get the attribute escaped, then cuts off its closing tag, since
  // the HTML already has one.
  const written = renderHtml(h('article', { class: ARTICLE_CLASS, ...attribute }));
  return html.replace(`${start}>`, () => written.replace('</article>', ''));
}
