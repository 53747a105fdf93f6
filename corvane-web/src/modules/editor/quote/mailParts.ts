/*
 * Parses mail HTML and measures each node by the stretch of text it covers, so that two
 * differently built versions of one mail can be matched by position. A single walk over the body
 * fills the text, the range map and the block set, and the returned functions only look things up
 * there. Nodes of another mail, or nodes added later, are therefore unknown to them. Comparing two
 * lists of parts is separate from this: it relies on DOM equality and yields the runs that differ.
 */
import { parseInertHtml } from 'corvane-utils/dom';
import { isElement, isText } from '../core/nodeTypes.ts';

/** A block, or the text between two blocks. */
export type Part = readonly ChildNode[];

/** Where a node's letters and pictures begin and end, counted from the start of the mail. */
export type Range = readonly [start: number, end: number];

export interface MailParts {
  body: HTMLElement;
  /** All letters without white space, and a sign for each picture. */
  text: string;
  isBlock: (node: Node | undefined) => boolean;
  getRange: (part: Part) => Range;
  listParts: (parent: Node) => Part[];
  /** The blocks with exactly this text, which must not be empty, from the outside in. */
  findBlocks: (range: Range) => readonly Element[];
}

/** Neighbouring parts that were replaced by others. */
export interface PartsChange {
  removed: readonly Part[];
  added: readonly Part[];
  /** The unchanged part behind them. */
  next: Part | undefined;
}

const blockTags = new Set(
  'address article aside blockquote body center dd div dl dt fieldset figure footer form h1 h2 h3 h4 h5 h6 header hr legend li main nav ol p pre section table tbody td tfoot th thead tr ul'.split(
    ' ',
  ),
);
/**
 * Removed before counting, so a soft hyphen or zero-width space in just one version doesn't shift
 * the ranges behind it.
 */
const invisibleCharacters = /[\s\p{Default_Ignorable_Code_Point}]+/gu;
const pictureSign = '\ufffc';

/** Further apart, equal parts aren't looked for between two edits. */
const maxDistance = 50;

export const isEmptyRange = ([start, end]: Range) => start === end;

/** Comments and white space between blocks. */
const isBlank = (node: Node) =>
  node.nodeType === Node.COMMENT_NODE || (isText(node) && !/[^ \t\r\n\f]/.test(node.data));

/**
 * An element's value attribute counts as text too, with its white space kept: an input with the
 * value "Ok" adds 2 to the length.
 */
function readOwnText(node: Node): string {
  if (isText(node)) return node.data.replace(invisibleCharacters, '');
  if (!isElement(node)) return '';
  return node.localName === 'img' ? pictureSign : (node.getAttribute('value') ?? '');
}

export function readMailParts(html: string): MailParts {
  const { body } = parseInertHtml(html);
  const ranges = new Map<Node, Range>();
  const blocks = new Set<Node>();
  let text = '';

  function visit(node: Node) {
    const start = text.length;
    text += readOwnText(node);
    let isBlock = isElement(node) && blockTags.has(node.localName);
    for (let child = node.firstChild; child; child = child.nextSibling) {
      visit(child);
      // An inline element around a block becomes a block itself, for example a link around a div.
      // Children must be visited first for this.
      isBlock ||= blocks.has(child);
    }
    ranges.set(node, [start, text.length]);
    if (isBlock) blocks.add(node);
  }
  visit(body);

  function listParts(parent: Node): Part[] {
    const parts: ChildNode[][] = [];
    let line: ChildNode[] | undefined;
    for (const child of parent.childNodes) {
      // Inline neighbours share a part: text, bold, div, text gives three parts, the first with
      // two nodes. Blank parts are dropped at the end, but an empty div stays.
      if (line && !blocks.has(child)) {
        line.push(child);
        continue;
      }
      const part = [child];
      parts.push(part);
      line = blocks.has(child) ? undefined : part;
    }
    return parts.filter((part) => !part.every(isBlank));
  }

  return {
    body,
    text,
    isBlock: (node) => node !== undefined && blocks.has(node),
    // An empty part or an unknown node yields 0 instead of failing.
    getRange(part) {
      const [first, last] = [part[0], part.at(-1)].map((node) => node && ranges.get(node));
      return [first?.[0] ?? 0, last?.[1] ?? 0];
    },
    listParts,
    findBlocks([start, end]) {
      const holds = (element: Element) => {
        const [first, last] = ranges.get(element) ?? [0, 0];
        return first <= start && end <= last;
      };
      const found: Element[] = [];
      let element: Element | undefined = body;
      while (element) {
        if (blocks.has(element) && String(ranges.get(element)) === `${start},${end}`) {
          found.push(element);
        }
        // Siblings don't overlap, so at most one child can hold a range that isn't empty.
        element = [...element.children].find(holds);
      }
      return found;
    },
  };
}

const isEqual = (a: Part | undefined, b: Part | undefined) =>
  a !== undefined &&
  a.length === b?.length &&
  a.every((node, index) => node.isEqualNode(b[index] ?? null));

export function compareParts(before: readonly Part[], after: readonly Part[]): PartsChange[] {
  const shorter = Math.min(before.length, after.length);
  let tail = 0;
  // The common end is set aside first, and no part is counted twice: from [a] to [a, a], the tail
  // is 1 and the change adds one part before it.
  while (tail < shorter && isEqual(before.at(-1 - tail), after.at(-1 - tail))) tail++;
  const [beforeEnd, afterEnd] = [before.length - tail, after.length - tail];
  const areEqual = (from: number, to: number) =>
    from < beforeEnd && to < afterEnd && isEqual(before[from], after[to]);

  /** How many parts to skip on either side until both go on alike. */
  function findNextEqual(from: number, to: number): readonly [removed: number, added: number] {
    // The fewest skipped parts win. From [b, c, d] to [c, e], skipping one removed part finds c,
    // which gives [1, 0]. Without a match, everything up to the common tail becomes one change.
    for (let distance = 1; distance < maxDistance; distance++) {
      for (let removed = 0; removed <= distance; removed++) {
        const added = distance - removed;
        if (areEqual(from + removed, to + added)) return [removed, added];
      }
    }
    return [beforeEnd - from, afterEnd - to];
  }

  const changes: PartsChange[] = [];
  let [from, to] = [0, 0];
  while (from < beforeEnd || to < afterEnd) {
    if (areEqual(from, to)) {
      from++;
      to++;
      continue;
    }
    const [removed, added] = findNextEqual(from, to);
    changes.push({
      removed: before.slice(from, from + removed),
      added: after.slice(to, to + added),
      next: before[from + removed],
    });
    from += removed;
    to += added;
  }
  return changes;
}
