import { parseInertHtml } from 'corvane-utils/dom';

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
  /** The blocks with exactly this text, the outer ones first. */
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
const visibleCharacters = /(?!\p{Default_Ignorable_Code_Point})\S/gu;
const pictureSign = '\ufffc';

/** Further apart, two lists have nothing in common. */
const maxDistance = 200;

export const isElement = (node: Node | undefined): node is HTMLElement =>
  node?.nodeType === Node.ELEMENT_NODE;

export const isEmptyRange = ([start, end]: Range) => start === end;

/** Comments and white space between blocks. */
const isBlank = (node: Node) =>
  node.nodeType === Node.COMMENT_NODE ||
  (node.nodeType === Node.TEXT_NODE && !/[^ \t\r\n\f]/.test(node.nodeValue ?? ''));

function readOwnText(node: Node): string {
  if (node.nodeType === Node.TEXT_NODE) {
    return node.nodeValue?.match(visibleCharacters)?.join('') ?? '';
  }
  if (!isElement(node)) return '';
  return node.localName === 'img' ? pictureSign : (node.getAttribute('value') ?? '');
}

export function readMailParts(html: string): MailParts {
  const { body } = parseInertHtml(html);
  const ranges = new Map<Node, Range>();
  const blocks = new Set<Node>();
  const blocksByRange = new Map<string, Element[]>();
  let text = '';

  function visit(node: Node) {
    const start = text.length;
    text += readOwnText(node);
    for (const child of node.childNodes) visit(child);
    ranges.set(node, [start, text.length]);
    const hasBlocks = [...node.childNodes].some((child) => blocks.has(child));
    if (hasBlocks || (isElement(node) && blockTags.has(node.localName))) blocks.add(node);
  }
  visit(body);
  for (const element of [body, ...body.querySelectorAll('*')]) {
    if (!blocks.has(element)) continue;
    const key = String(ranges.get(element));
    const known = blocksByRange.get(key);
    if (known) known.push(element);
    else blocksByRange.set(key, [element]);
  }

  function listParts(parent: Node): Part[] {
    const parts: ChildNode[][] = [];
    let line: ChildNode[] | undefined;
    for (const child of parent.childNodes) {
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
    getRange(part) {
      const [first, last] = [part[0], part.at(-1)].map((node) => node && ranges.get(node));
      return [first?.[0] ?? 0, last?.[1] ?? 0];
    },
    listParts,
    findBlocks: (range) => blocksByRange.get(String(range)) ?? [],
  };
}

const isEqual = (a: Part | undefined, b: Part | undefined) =>
  a !== undefined &&
  a.length === b?.length &&
  a.every((node, index) => node.isEqualNode(b[index] ?? null));

export function compareParts(before: readonly Part[], after: readonly Part[]): PartsChange[] {
  /** How many parts to skip on either side until both go on alike. */
  function findNextEqual(from: number, to: number): readonly [removed: number, added: number] {
    for (let distance = 1; distance < maxDistance; distance++) {
      for (let removed = 0; removed <= distance; removed++) {
        const added = distance - removed;
        if (isEqual(before[from + removed], after[to + added])) return [removed, added];
      }
    }
    return [before.length - from, after.length - to];
  }

  const changes: PartsChange[] = [];
  let [from, to] = [0, 0];
  while (from < before.length || to < after.length) {
    if (isEqual(before[from], after[to])) {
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
