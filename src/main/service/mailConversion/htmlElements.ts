import { type DefaultTreeAdapterTypes, defaultTreeAdapter, parse } from 'parse5';

export type HtmlElement = DefaultTreeAdapterTypes.Element;

const maxDepth = 3000;
const maxOpenedElements = 500_000;

class TooComplex extends Error {}

interface ParseListeners {
  /** Gets the offset of the rest. */
  onStop?(offset: number): void;
  /** Gets the offset behind the name of an attribute that its element has already, and so ignores. */
  onRepeatedAttribute?: ((offset: number) => void) | undefined;
}

/**
 * Parsing takes quadratic time on deep nesting and would block the main process, so it stops
 * there and returns the beginning of the document.
 */
export function parseHtml(
  html: string,
  { onStop, onRepeatedAttribute }: ParseListeners = {},
): DefaultTreeAdapterTypes.Document {
  const document = defaultTreeAdapter.createDocument();
  let depth = 0;
  let opened = 0;
  let offset = 0;
  const treeAdapter: typeof defaultTreeAdapter = {
    ...defaultTreeAdapter,
    createDocument: () => document,
    onItemPush({ sourceCodeLocation }) {
      offset = Math.max(offset, sourceCodeLocation?.startOffset ?? 0);
      if (++depth > maxDepth || ++opened > maxOpenedElements) throw new TooComplex();
    },
    onItemPop() {
      depth--;
    },
  };
  try {
    parse(html, {
      treeAdapter,
      sourceCodeLocationInfo: true,
      scriptingEnabled: false,
      onParseError:
        onRepeatedAttribute &&
        (({ code, startOffset }) => {
          if (code === 'duplicate-attribute') onRepeatedAttribute(startOffset);
        }),
    });
  } catch (error) {
    if (!(error instanceof TooComplex)) throw error;
    onStop?.(offset);
  }
  return document;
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
