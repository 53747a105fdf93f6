import { v1 as createUuid } from 'uuid';
import type { HtmlCallbacks, HtmlParser, StyleObject } from '../model/serializers/index.ts';

const POLICY = "default-src 'none'; style-src 'unsafe-inline'";

/** Attributes whose values say nothing about how an element looks. */
const contentAttributes = new Set('alt class href id name rel src srcset target title'.split(' '));

/** How elements of the same kind look in the same surroundings. */
interface Look {
  readonly styleObj: StyleObject;
  readonly inner: Map<string, Look>;
}

/** Asking the page takes long, so each property is read once. */
function createLook(style: CSSStyleDeclaration | undefined): Look {
  const read: Record<string, unknown> = {};
  const styleObj = new Proxy(read, {
    get: (_, name: string) => (read[name] ??= style?.[name as keyof CSSStyleDeclaration]),
  });
  return { styleObj: styleObj as StyleObject, inner: new Map() };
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
  /** No style sheet tells elements of the same kind apart. */
  #sharesLooks = false;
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
      this.#sharesLooks = !page.querySelector('style, link, [dir="auto"]');
      // The page then works out the style of an element only when it is asked.
      page.documentElement.hidden = this.#sharesLooks;
      this.#visit(page.body, page.defaultView, new Map());
    } finally {
      this.#frame.remove();
    }
  }

  end(): void {
    this.#callbacks = null;
    this.#state = {};
  }

  #visit(element: Element, view: Window | null, looks: Look['inner']): void {
    const callbacks = this.#callbacks;
    const name = element.localName.toLowerCase();
    if (!callbacks || this.#skipped.has(name)) return;
    const attributes: Record<string, string | StyleObject> = {};
    let kind = name;
    // Most elements have none.
    if (element.hasAttributes()) {
      for (const name of element.getAttributeNames()) {
        const value = element.getAttribute(name) ?? '';
        attributes[name] = value;
        kind += contentAttributes.has(name) ? ` ${name}` : ` ${name}=${value}`;
      }
    }
    let look = this.#sharesLooks ? looks.get(kind) : undefined;
    if (!look) {
      look = createLook(view?.getComputedStyle(element));
      looks.set(kind, look);
    }
    const { styleObj, inner } = look;
    const parsed = Object.assign(attributes, { styleObj });
    // Thousands of random ids take time, and the library's own reader has no use for them.
    const id = callbacks.readsIds === false ? '' : createUuid();
    this.#state.currentDom = element;
    callbacks.onOpenTag(name, parsed, id);
    // A list of thousands of children would be checked against the page at each step.
    for (let child = element.firstChild; child; child = child.nextSibling) {
      const { nodeType } = child;
      if (nodeType === Node.TEXT_NODE) callbacks.onText(child.nodeValue ?? '');
      else if (nodeType === Node.ELEMENT_NODE) this.#visit(child as Element, view, inner);
    }
    callbacks.onCloseTag(name, parsed, id);
  }
}
