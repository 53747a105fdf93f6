export interface QuotedMailOptions {
  /** Keeps text that takes up room but can't be seen, such as white text on white. */
  keepInvisibleText?: boolean;
  /** Leaves out what would load from the web, as the reading pane does for spam. */
  blocksRemoteContent?: boolean;
  /** Removes only what could act, and changes nothing else. */
  keepLook?: boolean;
  /** Keeps links to files and programs, which users write in their own text. */
  keepAnyLink?: boolean;
}

/** Parses HTML into an inert document: nothing in it loads and no script runs. */
export interface HtmlParser {
  parse(html: string): ParsedHtmlDocument;
}

/** Also prepares the mails of one account for being written on. */
export interface MailParser extends HtmlParser {
  /** A mail as the reading pane shows it: clean, with inline styles and without hidden text. */
  parseQuotedMail(html: string, options?: QuotedMailOptions): ParsedHtmlDocument;
}

/** A parsed document. Edits made through its elements show in later calls of `html`. */
export interface ParsedHtmlDocument {
  head: { html(): string };
  body: { html(): string; text(): string; append(html: string): void };
  /** The whole document, from its root element. */
  html(): string;
  querySelectorAll(selector: string): ParsedHtmlElement[];
}

/** The part of a DOM element that the SDK uses. */
export interface ParsedHtmlElement {
  readonly localName: string;
  readonly children: ArrayLike<Pick<ParsedHtmlElement, 'localName' | 'getAttribute'>>;
  readonly classList: {
    contains(name: string): boolean;
    add(...names: string[]): void;
    remove(...names: string[]): void;
  };
  /** Absent on elements of unknown namespaces. */
  readonly style?: ParsedStyle;
  innerHTML: string;
  textContent: string | null;
  getAttribute(name: string): string | null;
  removeAttribute(name: string): void;
  querySelectorAll(selector: string): Iterable<Pick<ParsedHtmlElement, 'getAttribute' | 'remove'>>;
  remove(): void;
}

export interface ParsedStyle {
  getPropertyValue(property: string): string;
  setProperty(property: string, value: string): void;
  removeProperty(property: string): unknown;
}

/** A document as a mail body: the content of its head, then the content of its body. */
export function toMailBodyHtml({ head, body }: ParsedHtmlDocument): string {
  return head.html() + body.html();
}
