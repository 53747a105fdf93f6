import { v1 as createUuid } from 'uuid';
import type {
  HtmlCallbacks,
  HtmlParser,
  ParsedAttributes,
  StyleObject,
} from '../model/serializers/index.ts';

const POLICY = "default-src 'none'; style-src 'unsafe-inline'";

function readAttributes(element: Element, styleObj: StyleObject): ParsedAttributes {
  const given: Record<string, string | StyleObject> = {};
  // Most elements have none.
  if (element.hasAttributes()) {
    for (const { name, value } of element.attributes) given[name] = value;
  }
  return Object.assign(given, { styleObj });
}

/**
 * Reads HTML with the page's own engine, so that style sheets count, too. Nothing in the frame runs
 * or loads.
 */
export class DomParser implements HtmlParser {
  readonly skipTags: readonly string[] = [
    'HEAD',
    'STYLE',
    'SCRIPT',
    'TITLE',
    'TEMPLATE',
    'NOSCRIPT',
  ];
  readonly #skipped = new Set(this.skipTags.map((name) => name.toLowerCase()));
  readonly #frame = document.createElement('iframe');
  #callbacks: HtmlCallbacks | null = null;
  #state: { htmlDom?: Element; currentDom?: Element } = {};

  constructor() {
    this.#frame.setAttribute('sandbox', 'allow-same-origin');
    this.#frame.setAttribute('aria-hidden', 'true');
    // Without a box there are no computed styles.
    this.#frame.style.cssText = 'position:fixed;width:0;height:0;border:0;visibility:hidden';
  }

  init(
    callbacks: HtmlCallbacks,
    { state = {} }: { state?: { htmlDom?: Element; currentDom?: Element } } = {},
  ): void {
    this.#callbacks = callbacks;
    this.#state = state;
  }

  write(html: string): void {
    document.body.append(this.#frame);
    try {
      const page = this.#frame.contentDocument;
      if (!page?.body) return;
      const policy = page.createElement('meta');
      policy.httpEquiv = 'Content-Security-Policy';
      policy.content = POLICY;
      page.head.append(policy);
      page.body.innerHTML = html;
      this.#state.htmlDom = page.body;
      this.#visit(page.body, page.defaultView);
    } finally {
      this.#frame.remove();
    }
  }

  end(): void {
    this.#callbacks = null;
    this.#state = {};
  }

  #visit(node: Node, view: Window | null): void {
    const callbacks = this.#callbacks;
    if (!callbacks) return;
    if (node.nodeType === Node.TEXT_NODE) {
      const { nodeValue } = node;
      if (nodeValue) callbacks.onText(nodeValue);
      return;
    }
    if (node.nodeType !== Node.ELEMENT_NODE) {
      if (node.nodeType === Node.DOCUMENT_FRAGMENT_NODE || node.nodeType === Node.DOCUMENT_NODE) {
        this.#visitChildren(node, view);
      }
      return;
    }
    const element = node as Element;
    const name = element.tagName.toLowerCase();
    if (this.#skipped.has(name)) return;
    const styleObj = (view?.getComputedStyle(element) ?? {}) as unknown as StyleObject;
    const attributes = readAttributes(element, styleObj);
    // Thousands of random ids take time, and the library's own reader has no use for them.
    const id = callbacks.readsIds === false ? '' : createUuid();
    this.#state.currentDom = element;
    callbacks.onOpenTag(name, attributes, id);
    this.#visitChildren(element, view);
    callbacks.onCloseTag(name, attributes, id);
  }

  /** A list of thousands of children would be checked against the page at each step. */
  #visitChildren(node: Node, view: Window | null): void {
    for (let child = node.firstChild; child; child = child.nextSibling) this.#visit(child, view);
  }
}
