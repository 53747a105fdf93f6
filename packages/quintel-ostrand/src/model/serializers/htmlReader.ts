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
  createTree,
  getChildTrees,
  isElementTree,
  isTextTree,
  toLeafAttributes,
  toParagraphTree,
  toTextTree,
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

/** Most texts have nothing to collapse, and a replacement would copy each of their words. */
const collapseSpaces = (text: string) =>
  /[\t\n\r\f]| {2}/.test(text) ? text.replace(HTML_SPACE, ' ') : text;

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

/** What the plug-ins say about an element. */
interface Reading {
  element: HtmlElement;
  rule: HtmlToJsonMLRule | undefined;
  /** What its text has beside the attributes of the text around it. */
  ownAttributes: Attributes;
  /** The attributes of the text around it, and its own ones with them. */
  inherited?: Attributes;
  attributes?: Attributes;
}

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

const plainText = toLeafAttributes();

/** Builds the tree from a stream of HTML. */
class Deserializer implements HtmlCallbacks {
  readonly readsIds = false;
  readonly #rules: readonly HtmlToJsonMLRule[];
  readonly #toAttributes: (element: HtmlElement) => Attributes | undefined;
  readonly #htmlFrom: HtmlSource;
  /** By their styles: most elements of a page are like many others, and have no attributes. */
  readonly #plainReadings = new Map<StyleObject, Reading>();
  readonly #open: OpenElement[] = [];
  /** Those of the open elements that are parts of a line, and the others that have a rule. */
  readonly #inlines: OpenElement[] = [];
  readonly #holders: OpenElement[] = [];
  readonly #blocks: ASL[] = [];
  #line: LineItem[] = [];
  /** The texts of the line, also of its inlines. */
  #runs: Run[] = [];

  constructor(plugins: readonly SerializerPlugin[], htmlFrom: HtmlSource) {
    this.#rules = collect(plugins, 'htmlToJsonML');
    const [leaf] = collect(plugins, 'leaf');
    this.#toAttributes = (element) => leaf?.htmlToJsonMLAttrs?.(element);
    this.#htmlFrom = htmlFrom;
  }

  finish(): ASL {
    this.#endLine();
    return createTree('root', {}, this.#blocks);
  }

  onOpenTag(name: string, parsed: ParsedAttributes): void {
    const reading = this.#read(name, parsed);
    const { element, rule } = reading;
    const parent = this.#open.at(-1);
    const space = parsed.styleObj.whiteSpace;
    if (name === 'br' && !rule) this.#addText('\n', true);
    if (isBlock(name, rule)) this.#endLine();
    const opened: OpenElement = {
      name,
      rule,
      element,
      attributes: inheritAttributes(reading, parent?.attributes ?? plainText),
      isPreformatted: space
        ? /^(pre|break-spaces)/.test(space)
        : name === 'pre' || (parent?.isPreformatted ?? false),
      blocks: [],
      hasWritten: false,
      inline: undefined,
    };
    this.#openInline(opened);
    this.#open.push(opened);
    if (rule) (rule.content === 'inline' ? this.#inlines : this.#holders).push(opened);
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
    if (rule) (rule.content === 'inline' ? this.#inlines : this.#holders).pop();
    if (rule?.content === 'blocks') this.#addBlock(rule.convert(element, current.blocks));
  }

  #read(name: string, parsed: ParsedAttributes): Reading {
    const { styleObj } = parsed;
    const names = Object.keys(parsed);
    const isPlain = names.length === 1;
    const known = isPlain ? this.#plainReadings.get(styleObj) : undefined;
    if (known?.element.name === name) return known;
    const attributes: Record<string, string> = {};
    for (const key of names) {
      const value = parsed[key];
      if (typeof value !== 'string' || key.startsWith('on') || isScriptUrl(key, value)) continue;
      attributes[key] = value;
    }
    const element = { name, attributes, styleObj, htmlFrom: this.#htmlFrom };
    const rule = this.#rules.find((each) => each.match(element));
    const reading = { element, rule, ownAttributes: this.#toAttributes(element) ?? {} };
    if (isPlain) this.#plainReadings.set(styleObj, reading);
    return reading;
  }

  #addText(text: string, isPreformatted: boolean): void {
    const run = { text, attributes: this.#open.at(-1)?.attributes ?? plainText, isPreformatted };
    this.#runs.push(run);
    this.#getLineEnd().push(run);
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
    return this.#inlines.findLast(({ inline }) => inline)?.inline?.items ?? this.#line;
  }

  /** The innermost element that holds blocks gets the block. */
  #addBlock(tree: ASL): void {
    const holder = this.#holders.findLast(({ rule }) => rule?.content === 'blocks');
    const blocks = holder?.blocks ?? this.#blocks;
    if (isElementTree(tree)) blocks.push(tree);
    else blocks.push(...tree.filter(isElementTree));
  }

  /** Writes the line as a block. One without content counts only if an element stands for it. */
  #endLine(isWanted = false): void {
    const line = this.#line;
    const runs = this.#runs;
    if (line.length === 0 && !isWanted) return;
    this.#line = [];
    this.#runs = [];
    for (const each of this.#inlines) each.inline = undefined;
    // A link goes on in the next line.
    for (const each of this.#inlines) {
      each.hasWritten = true;
      this.#openInline(each);
    }
    const hasBreak = normalizeRuns(runs);
    if (!line.some(isFilled) && !hasBreak && !isWanted) return;
    const children = toTrees(line);
    const holder = this.#holders.at(-1);
    if (holder?.rule?.content === 'line') {
      holder.hasWritten = true;
      this.#addBlock(holder.rule.convert(holder.element, children));
    } else {
      this.#addBlock(toParagraphTree(children));
    }
  }
}

const isBlock = (name: string, rule: HtmlToJsonMLRule | undefined) =>
  rule ? rule.content !== 'inline' : blockNames.has(name);

/** Texts that look alike share their attributes, so that these become marks only once. */
function inheritAttributes(reading: Reading, inherited: Attributes): Attributes {
  if (reading.attributes && reading.inherited === inherited) return reading.attributes;
  const { ownAttributes } = reading;
  const isSame = Object.keys(ownAttributes).length === 0;
  const attributes = isSame ? inherited : toLeafAttributes({ ...inherited, ...ownAttributes });
  Object.assign(reading, { inherited, attributes });
  return attributes;
}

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
    const text = collapseSpaces(run.text);
    run.text = normalizeModelText(isAfterSpace && text.startsWith(' ') ? text.slice(1) : text);
    if (text !== '') isAfterSpace = text.endsWith(' ');
  }
  // Spaces at the end are not shown, and neither is a last line break.
  for (let index = runs.length - 1; index >= 0; index -= 1) {
    const run = runs[index] as Run;
    if (run.text === '') continue;
    if (run.isPreformatted) {
      if (!run.text.endsWith('\n')) return false;
      run.text = run.text.slice(0, -1);
      return true;
    }
    if (run.text.endsWith(' ')) run.text = run.text.slice(0, -1);
    if (run.text !== '') return false;
  }
  return false;
}

/** Texts of one line stand together, with one on both sides of each inline. */
function toTrees(items: readonly LineItem[]): ASL[] {
  const trees: ASL[] = [];
  let leaves: ASL[] = [];
  for (const item of items) {
    if ('items' in item) {
      const tree = isFilled(item) ? item.rule.convert(item.element, toTrees(item.items)) : [];
      // A plug-in may leave the inline out, or write it as text.
      if (isTextTree(tree)) leaves.push(...getChildTrees(tree));
      else if (isElementTree(tree)) {
        trees.push(toTextTree(leaves), tree);
        leaves = [];
      }
    } else if (item.text !== '') {
      leaves.push(['span', item.attributes, item.text]);
    }
  }
  trees.push(toTextTree(leaves));
  return trees;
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
