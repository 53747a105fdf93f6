import { type DefaultTreeAdapterTypes, parse } from 'parse5';

export type HtmlElement = DefaultTreeAdapterTypes.Element;

export function parseHtml(html: string) {
  return parse(html, { sourceCodeLocationInfo: true, scriptingEnabled: false });
}

/** The elements below a node, in document order. Iterative, because mail can nest arbitrarily deep. */
export function* descendantsOf(root: DefaultTreeAdapterTypes.ParentNode): Generator<HtmlElement> {
  const pending = root.childNodes.toReversed();
  for (let node = pending.pop(); node; node = pending.pop()) {
    if (!('tagName' in node)) continue;
    yield node;
    for (const child of node.childNodes.toReversed()) pending.push(child);
  }
}

export function getAttribute(element: HtmlElement, name: string): string | undefined {
  return element.attrs.find((attribute) => attribute.name === name)?.value;
}
