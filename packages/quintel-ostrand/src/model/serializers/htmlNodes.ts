/*
 * Builds small HTML trees as plain objects and writes them out as text. `h` keeps the style apart
 * from the other attributes, and `renderHtml` walks the tree depth first, passing texts and
 * attribute values through the escaper. `toStyleObject` goes the other way for an inline style,
 * giving the camel-case names that `renderHtml` turns back into CSS ones.
 */
import { escapeHtmlEntities } from 'corvane-utils';

export type StyleObject = Readonly<Record<string, string | undefined>>;

export interface HtmlElementNode {
  tag: string;
  attributes: Readonly<Record<string, string | number | boolean | undefined>>;
  style: StyleObject;
  children: readonly HtmlNode[];
}

/** What a rule renders; a string is text. */
export type HtmlNode = string | HtmlElementNode | readonly HtmlNode[] | null | undefined;

export interface HtmlProps {
  style?: StyleObject;
  [name: string]: string | number | boolean | undefined | StyleObject;
}

/** Creates an HTML element for `renderHtml`. */
export function h(
  tag: string,
  { style = {}, ...attributes }: HtmlProps = {},
  ...children: HtmlNode[]
): HtmlElementNode {
  return { tag, attributes: attributes as HtmlElementNode['attributes'], style, children };
}

/**
 * HTML gives these no closing tag, so `renderHtml` writes just their start tag and drops any
 * children.
 */
const emptyTags = ['area', 'br', 'col', 'embed', 'hr', 'img', 'input', 'source', 'track', 'wbr'];

const toCssName = (property: string) =>
  property.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

export function renderHtml(node: HtmlNode): string {
  if (typeof node === 'string') return escapeHtmlEntities(node);
  if (!node) return '';
  if (isList(node)) return node.map(renderHtml).join('');
  const { tag, style, children } = node;
  const css = Object.entries(style)
    .filter(([, value]) => value)
    .map(([property, value]) => `${toCssName(property)}:${value}`)
    .join(';');
  // An empty `css` spreads nothing, so an element without styles gets no empty style attribute.
  const all: HtmlElementNode['attributes'] = { ...node.attributes, ...(css && { style: css }) };
  // Zero and empty strings stay: `{ tabindex: 0, hidden: true, open: false }` becomes `
  // tabindex="0" hidden=""`.
  const attributes = Object.entries(all)
    .filter(([, value]) => value !== undefined && value !== false)
    .map(([name, value]) => ` ${name}="${value === true ? '' : escapeHtmlEntities(String(value))}"`)
    .join('');
  const start = `<${tag}${attributes}>`;
  return emptyTags.includes(tag) ? start : `${start}${renderHtml(children)}</${tag}>`;
}

const isList = (node: HtmlNode): node is readonly HtmlNode[] => Array.isArray(node);

/** Reads an inline style. Of two declarations of one property, the first counts. */
export function toStyleObject(styleText = ''): Record<string, string> {
  const style: Record<string, string> = {};
  // Going backwards, the first declaration is written last and stays: `color:red;color:blue` gives
  // red.
  for (const declaration of styleText.split(';').reverse()) {
    if (declaration.trim() === '') continue;
    const [property = '', value = ''] = declaration.split(':');
    const name = property.trim().replace(/-+([a-z])/g, (_, letter: string) => letter.toUpperCase());
    style[name] = value.trim();
  }
  return style;
}
