// The exchange tree (ASL) that an online document puts on the clipboard next to its HTML. It is
// untrusted: a value of the wrong type reads as absent.
import {
  type HeadingSymbol,
  type ListInfo,
  type NumberingEntry,
  numberHeadings,
} from '../lists/numberHeadings.ts';

/**
 * Levels count from zero, so this allows nine of them.
 */
export const MAX_LIST_LEVEL = 8;
export const MAX_LIST_START = 99_999;
const aslAttribute = 'data-clipboard-ostrand';

type Attributes = Record<string, unknown>;
/**
 * `isNode` checks the tag alone. Attributes and children stay unknown and must be narrowed before
 * use.
 */
export type AslNode = [tag: string, attributes: unknown, ...children: unknown[]];

export interface AslSpacing {
  line?: number;
  lineRule?: string;
  before?: number;
  after?: number;
}

export interface AslTable {
  isColumnLayout: boolean;
  headerRows: number[];
}

export interface AslContainer {
  sticker?: string;
  childLists: (ListInfo | undefined)[];
  /** Top, right, bottom and left. */
  padding?: number[];
  borderRadius?: number;
  borderColor?: string;
}

export interface TocEntry {
  text: string;
  children: TocEntry[];
}

/** A card that the copied HTML leaves out. */
export type LostBlock = { title: string; nextLeafIndex: number } & (
  | { type: 'toc'; titleColor?: string; background?: string; entries: TocEntry[] }
  | { type: 'countdown'; deadline?: number }
);

/**
 * The lists follow document order, and an entry is identified by its position alone. Undefined
 * therefore holds the place of a leaf without spacing or a heading without a number, and must not
 * be filtered out.
 */
export interface AslInfo {
  leaves: (AslSpacing | undefined)[];
  tables: AslTable[];
  containers: AslContainer[];
  lostBlocks: LostBlock[];
  headingSymbols: (HeadingSymbol | undefined)[];
}

/**
 * Arrays are ruled out because a child node can stand where the attributes would be, and `typeof`
 * calls it an object too.
 */
const isRecord = (value: unknown): value is Attributes =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const isNode = (value: unknown): value is AslNode =>
  Array.isArray(value) && typeof value[0] === 'string';
const asRecord = (value: unknown) => (isRecord(value) ? value : {});
const asString = (value: unknown) => (typeof value === 'string' ? value : undefined);
const asBoolean = (value: unknown) => (typeof value === 'boolean' ? value : undefined);
const asNonNegative = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : undefined;
/**
 * Zero turns into undefined as well, so a spacing of 0 reads as not given.
 */
const asPositive = (value: unknown) => asNonNegative(value) || undefined;
const isWholeUpTo = (value: unknown, max: number): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= max;
/** The attributes can be left out, and the first child then takes their place. */
const childrenOf = (node: AslNode) => node.slice(1).filter(isNode);

export function readAsl(article: Element): AslNode | undefined {
  // Mobile clients put the attribute on an empty image inside the article.
  const carrier = article.hasAttribute(aslAttribute)
    ? article
    : article.querySelector(`[${aslAttribute}]`);
  // Without a carrier the empty string is parsed, which throws just as malformed JSON does, so
  // both cases end in undefined.
  try {
    const root: unknown = JSON.parse(carrier?.getAttribute(aslAttribute) ?? '');
    return isNode(root) && root[0] === 'root' ? root : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Fields are judged one by one: a bad `before` does not discard a good `line`.
 */
export function readAslSpacing({ spacing }: Attributes): AslSpacing | undefined {
  if (!isRecord(spacing)) return undefined;
  return {
    line: asPositive(spacing.line),
    lineRule: asString(spacing.lineRule),
    before: asPositive(spacing.before),
    after: asPositive(spacing.after),
  };
}

/**
 * A bad level or start discards the whole list, since the numbers of later items would build on
 * it. Other bad fields fall back to a default or undefined.
 */
export function readAslList({ list }: Attributes): ListInfo | undefined {
  if (!isRecord(list)) return undefined;
  // The default covers a missing level only; null is kept and then fails the check below.
  const { level = 0, start } = list;
  if (!isWholeUpTo(level, MAX_LIST_LEVEL)) return undefined;
  if (start !== undefined && !isWholeUpTo(start, MAX_LIST_START)) return undefined;
  // The list style is kept only if both the format and the text are strings, as the symbol needs
  // the two together.
  const { format, text } = asRecord(list.listStyle);
  const symbol = asRecord(list.symbolStyle);
  return {
    listId: asString(list.listId) ?? '',
    level,
    ordered: list.isOrdered === true,
    task: list.isTaskList === true,
    checked: list.isChecked === true,
    start,
    autoLevel: list.autoLevel === true,
    listStyleType: asString(list.listStyleType),
    listStyle:
      typeof format === 'string' && typeof text === 'string' ? { format, text } : undefined,
    symbolStyle: {
      bold: asBoolean(symbol.bold),
      italic: asBoolean(symbol.italic),
      color: asString(symbol.color),
      sizePt: asPositive(symbol.sz),
    },
  };
}

/**
 * All four sides are needed, and one bad or missing side drops the padding altogether. Zero is a
 * valid side, so the check is against undefined rather than for a truthy value.
 */
export function readAslBoxPadding({ padding }: Attributes): number[] | undefined {
  const { top, right, bottom, left } = asRecord(padding);
  const sides = [top, right, bottom, left].map(asNonNegative);
  return sides.every((side) => side !== undefined) ? sides : undefined;
}

/**
 * `childLists` has one entry for each child node, undefined for those outside a list, so its
 * indexes match the children.
 */
export function readAslContainer(attributes: Attributes, children: AslNode[] = []): AslContainer {
  const metadata = asRecord(attributes.metadata);
  return {
    sticker: asString(metadata.sticker) || undefined,
    childLists: children.map((child) => readAslList(asRecord(child[1]))),
    padding: readAslBoxPadding(metadata),
    borderRadius: asNonNegative(metadata.borderRadius),
    borderColor: asString(metadata.border) || undefined,
  };
}

/**
 * Anything but an array counts as no entries, which also ends the recursion. An entry without a
 * usable text is kept with an empty one, so its children are not lost.
 */
function readTocEntries(entries: unknown): TocEntry[] {
  return (Array.isArray(entries) ? entries : []).filter(isRecord).map((entry) => ({
    text: asString(entry.text) ?? '',
    children: readTocEntries(entry.children),
  }));
}

/**
 * `nextLeafIndex` is the number of paragraphs and headings before the card, and so the index of
 * the leaf that follows it.
 */
export function readAslToc(attributes: Attributes, nextLeafIndex: number): LostBlock {
  const styles = asRecord(attributes.styles);
  return {
    type: 'toc',
    title: asString(attributes.title) ?? '',
    titleColor: asString(asRecord(styles.title).color),
    background: asString(asRecord(styles.global).bgColor),
    entries: readTocEntries(attributes.content),
    nextLeafIndex,
  };
}

export function readAslCountdown(
  attributes: Attributes,
  nextLeafIndex: number,
): LostBlock | undefined {
  // Other kinds of this block yield no card. A countdown with an unusable deadline is still
  // returned, with the deadline undefined.
  if (attributes.subType !== 'countdown') return undefined;
  const { title, deadline } = asRecord(attributes.data);
  return {
    type: 'countdown',
    title: asString(title) ?? '',
    deadline: asPositive(deadline),
    nextLeafIndex,
  };
}

/**
 * Walks the tree once, depth first, and files each node by its tag. Without a root all lists are
 * empty.
 */
export function collectAslInfo(root: AslNode | undefined): AslInfo {
  const info: AslInfo = {
    leaves: [],
    tables: [],
    containers: [],
    lostBlocks: [],
    headingSymbols: [],
  };
  const numbering: NumberingEntry[] = [];

  function visit(node: AslNode) {
    const [tag] = node;
    const attributes = asRecord(node[1]);
    const children = childrenOf(node);
    if (/^(p|h[1-6])$/.test(tag)) {
      // Pushed even when undefined, as the indexes of later leaves and the positions of the cards
      // depend on the count.
      info.leaves.push(readAslSpacing(attributes));
      // The digit of the tag is the level: "h2" gives 2.
      const headingLevel = tag === 'p' ? undefined : Number(tag[1]);
      numbering.push({ headingLevel, list: readAslList(attributes) });
    } else if (tag === 'table') {
      // Only rows are counted, before the header test, so the indexes refer to all rows: a header,
      // a plain row and a header give 0 and 2.
      const headerRows = children
        .filter((child) => child[0] === 'tr')
        .flatMap((row, index) => (asRecord(row[1]).isTblHeader === true ? [index] : []));
      info.tables.push({ isColumnLayout: attributes.sr === true, headerRows });
    } else if (tag === 'container') {
      info.containers.push(readAslContainer(attributes, children));
    } else if (tag === 'toc') {
      // Taken at the moment of the visit: after two paragraphs the index is 2, wherever the card
      // is nested.
      info.lostBlocks.push(readAslToc(attributes, info.leaves.length));
    } else if (tag === 'ostrand-voidblock') {
      const card = readAslCountdown(attributes, info.leaves.length);
      if (card) info.lostBlocks.push(card);
    }
    // Goes into nodes of any tag, so paragraphs in cells and containers are leaves too. A parent
    // is filed before its children, which puts an outer table ahead of those inside it.
    for (const child of children) visit(child);
  }

  if (root) visit(root);
  // Numbers are worked out after the walk, because the topmost numbered heading level must be
  // known before the first heading is numbered.
  return { ...info, headingSymbols: numberHeadings(numbering) };
}
