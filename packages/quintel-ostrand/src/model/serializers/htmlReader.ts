import { normalizeText as normalizeModelText } from '../textUtils.ts';
import {
  DATA_CLIPBORAD_OSTRAND,
  getJsonMLFromAttr,
  isScriptUrl,
  parseForCarrier,
} from './clipboardTree.ts';
import type { StyleObject } from './htmlNodes.ts';
import {
  type ASL,
  type Attributes,
  createLeafTree,
  createParagraphTree,
  createTextTree,
  isElementTree,
  isTextTree,
} from './jsonML.ts';
import {
  collect,
  type HtmlElement,
  type HtmlSource,
  type HtmlToJsonMLRule,
  type SerializerPlugin,
} from './SerializerPlugin.ts';

export type ParsedAttributes = Readonly<Record<string, string | StyleObject>> & {
  readonly styleObj: StyleObject;
};

export interface HtmlCallbacks {
  /** False for a reader that needs no ids of the elements. */
  readonly readsIds?: boolean;
  onOpenTag(name: string, attributes: ParsedAttributes, id: string): void;
  onText(text: string): void;
  onCloseTag(name: string, attributes: ParsedAttributes, id: string): void;
}

/** Reports a well-nested stream of HTML. */
export interface HtmlParser {
  readonly skipTags: readonly string[];
  init(callbacks: HtmlCallbacks, options?: object): void;
  write(html: string): void;
  end(): void;
}

const HTML_SPACE = /[ \t\n\r\f]+/g;

/** The text of a line as a page shows it. */
export function normalizeText(text: string): string {
  return normalizeModelText(text.replace(/^[ \t\n\r\f]+/, '').replace(HTML_SPACE, ' '));
}

function detectHtmlSource(html: string): HtmlSource {
  if (html.includes(DATA_CLIPBORAD_OSTRAND)) return 'ostrand';
  if (/urn:schemas-microsoft-com:office:excel/.test(html)) return 'excel';
  if (/urn:schemas-microsoft-com:office:word|class="?Mso/.test(html)) return 'word';
  return /id="docs-internal-guid-/.test(html) ? 'googleDocs' : 'unknown';
}

/** A stretch of text whose spaces are settled when its line is complete. */
interface Run {
  text: string;
  attributes: Attributes;
  isPreformatted: boolean;
}

interface LineInline {
  rule: HtmlToJsonMLRule;
  element: HtmlElement;
  items: LineItem[];
  /** A picture or mention counts without any text; the rest of a link that goes on doesn't. */
  isEmptyValid: boolean;
}

type LineItem = Run | LineInline;

interface OpenElement {
  name: string;
  rule: HtmlToJsonMLRule | undefined;
  element: HtmlElement;
  attributes: Attributes;
  isPreformatted: boolean;
  /** What an element that holds blocks has got so far. */
  blocks: ASL[];
  hasWritten: boolean;
  /** Its part of the current line. */
  inline: LineInline | undefined;
}

const blockNames = new Set(
  'address article aside blockquote body center dd details dialog div dl dt fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 header hr html legend li main menu nav ol p pre section summary table tbody td tfoot th thead tr ul'.split(
    ' ',
  ),
);

/** Builds the tree from a stream of HTML. */
class Deserializer implements HtmlCallbacks {
  readonly readsIds = false;
  readonly #rules: readonly HtmlToJsonMLRule[];
  readonly #toAttributes: (element: HtmlElement) => Attributes | undefined;
  readonly #htmlFrom: HtmlSource;
  readonly #open: OpenElement[] = [];
  readonly #blocks: ASL[] = [];
  #line: LineItem[] = [];

  constructor(plugins: readonly SerializerPlugin[], htmlFrom: HtmlSource) {
    this.#rules = collect(plugins, 'htmlToJsonML');
    const [leaf] = collect(plugins, 'leaf');
    this.#toAttributes = (element) => leaf?.htmlToJsonMLAttrs?.(element);
    this.#htmlFrom = htmlFrom;
  }

  finish(): ASL {
    this.#endLine();
    return ['root', {}, ...this.#blocks];
  }

  onOpenTag(name: string, parsed: ParsedAttributes): void {
    const { styleObj } = parsed;
    const attributes: Record<string, string> = {};
    for (const key of Object.keys(parsed)) {
      const value = parsed[key];
      if (typeof value !== 'string' || key.startsWith('on') || isScriptUrl(value)) continue;
      attributes[key] = value;
    }
    const element = { name, attributes, styleObj, htmlFrom: this.#htmlFrom };
    const rule = this.#rules.find((each) => each.match(element));
    const parent = this.#open.at(-1);
    const space = styleObj.whiteSpace;
    if (name === 'br' && !rule) this.#addText('\n', true);
    if (isBlock(name, rule)) this.#endLine();
    const opened: OpenElement = {
      name,
      rule,
      element,
      attributes: { ...parent?.attributes, ...this.#toAttributes(element) },
      isPreformatted: space
        ? /^(pre|break-spaces)/.test(space)
        : name === 'pre' || (parent?.isPreformatted ?? false),
      blocks: [],
      hasWritten: false,
      inline: undefined,
    };
    this.#openInline(opened);
    this.#open.push(opened);
  }

  onText(text: string): void {
    this.#addText(text, this.#open.at(-1)?.isPreformatted ?? false);
  }

  onCloseTag(name: string): void {
    const current = this.#open.at(-1);
    if (!current) return;
    const { rule, element, inline, hasWritten } = current;
    if (inline) inline.isEmptyValid = !hasWritten;
    if (isBlock(name, rule)) this.#endLine(rule?.content === 'line' && !hasWritten);
    this.#open.pop();
    if (rule?.content === 'blocks') this.#addBlock(rule.convert(element, current.blocks));
  }

  #addText(text: string, isPreformatted: boolean): void {
    const attributes = this.#open.at(-1)?.attributes ?? {};
    this.#getLineEnd().push({ text, attributes, isPreformatted });
  }

  #openInline(opened: OpenElement): void {
    const { rule, element } = opened;
    if (rule?.content !== 'inline') return;
    const inline: LineInline = { rule, element, items: [], isEmptyValid: false };
    this.#getLineEnd().push(inline);
    opened.inline = inline;
  }

  /** Where the next text goes: the innermost open inline, or the line. */
  #getLineEnd(): LineItem[] {
    return this.#open.findLast(({ inline }) => inline)?.inline?.items ?? this.#line;
  }

  /** The innermost element that holds blocks gets the block. */
  #addBlock(tree: ASL): void {
    const holder = this.#open.findLast(({ rule }) => rule?.content === 'blocks');
    const trees = isElementTree(tree) ? [tree] : tree.filter(isElementTree);
    (holder?.blocks ?? this.#blocks).push(...trees);
  }

  /** Writes the line as a block. One without content counts only if an element stands for it. */
  #endLine(isWanted = false): void {
    const line = this.#line;
    this.#line = [];
    const inlines = this.#open.filter(({ inline }) => inline);
    for (const each of inlines) each.inline = undefined;
    // A link goes on in the next line.
    for (const each of inlines) {
      each.hasWritten = true;
      this.#openInline(each);
    }
    const hasBreak = normalizeRuns(getRuns(line));
    if (!line.some(isFilled) && !hasBreak && !isWanted) return;
    const children = toTrees(line);
    const holder = this.#open.findLast(({ rule }) => rule && rule.content !== 'inline');
    if (holder?.rule?.content === 'line') {
      holder.hasWritten = true;
      this.#addBlock(holder.rule.convert(holder.element, children));
    } else {
      this.#addBlock(createParagraphTree(...children));
    }
  }
}

const isBlock = (name: string, rule: HtmlToJsonMLRule | undefined) =>
  rule ? rule.content !== 'inline' : blockNames.has(name);

const getRuns = (items: readonly LineItem[]): Run[] =>
  items.flatMap((item) => ('items' in item ? getRuns(item.items) : [item]));

const isFilled = (item: LineItem): boolean =>
  'items' in item
    ? item.items.some(isFilled) || (item.isEmptyValid && item.items.length === 0)
    : item.text !== '';

/** Collapses spaces over the whole line, as a page does. Returns whether it had a line break. */
function normalizeRuns(runs: readonly Run[]): boolean {
  let isAfterSpace = true;
  for (const run of runs) {
    if (run.isPreformatted) {
      run.text = normalizeModelText(run.text);
      if (run.text !== '') isAfterSpace = run.text.endsWith('\n');
      continue;
    }
    const text = run.text.replace(HTML_SPACE, ' ');
    run.text = normalizeModelText(isAfterSpace && text.startsWith(' ') ? text.slice(1) : text);
    if (text !== '') isAfterSpace = text.endsWith(' ');
  }
  // Spaces at the end are not shown, and neither is a last line break.
  for (const run of runs.toReversed()) {
    if (run.text === '') continue;
    if (run.isPreformatted) {
      if (!run.text.endsWith('\n')) return false;
      run.text = run.text.slice(0, -1);
      return true;
    }
    run.text = run.text.replace(/ $/, '');
    if (run.text !== '') return false;
  }
  return false;
}

/** Texts of one line stand together, with one on both sides of each inline. */
function toTrees(items: readonly LineItem[]): ASL[] {
  const trees: ASL[] = [];
  let leaves: ASL[] = [];
  const endText = () => {
    trees.push(createTextTree(...leaves));
    leaves = [];
  };
  for (const item of items) {
    if ('items' in item) {
      if (!isFilled(item)) continue;
      endText();
      const tree = item.rule.convert(item.element, toTrees(item.items));
      if (isElementTree(tree)) trees.push(tree);
    } else if (item.text !== '') {
      leaves.push(createLeafTree(item.text, item.attributes));
    }
  }
  endText();
  return trees.filter((tree, index) => !(isTextTree(tree) && isTextTree(trees[index - 1] ?? [])));
}

export function createHtmlToJsonML(plugins: readonly SerializerPlugin[], parser: HtmlParser) {
  return (html: string, configs: object = {}): ASL => {
    const htmlFrom = detectHtmlSource(html);
    const carried = htmlFrom === 'ostrand' && getJsonMLFromAttr(parseForCarrier(html));
    if (carried) return carried;
    const deserializer = new Deserializer(plugins, htmlFrom);
    parser.init(deserializer, configs);
    parser.write(html);
    parser.end();
    return deserializer.finish();
  };
}
