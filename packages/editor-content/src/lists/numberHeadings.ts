/*
 * Works out the number that each heading of a document showed, from the list data of its
 * paragraphs and headings. Entries are taken in document order, and each list id has a counter
 * with the current number of each level, so leaving out or reordering entries changes later
 * numbers. The counter yields an order and a dotted chain, from which the symbol text is made
 * according to the list's style.
 */
import { formatListNumber } from 'corvane-utils';

export const DEFAULT_HEADING_NUMBER_TYPE = 'DEC_DEC_DEC_P';
/** A template that shows the numbers of several levels, such as "%1.%2". */
export const CONTINUOUS_DECIMAL_TEMPLATE = /^%\d(?:\.%\d)+\.?$/;

export interface SymbolStyle {
  bold?: boolean;
  italic?: boolean;
  color?: string;
  sizePt?: number;
}

export interface ListInfo {
  listId: string;
  level: number;
  ordered: boolean;
  task: boolean;
  checked: boolean;
  start?: number;
  autoLevel: boolean;
  listStyleType?: string;
  listStyle?: { format: string; text: string };
  symbolStyle?: SymbolStyle;
}

/** One paragraph or heading of a document. */
export interface NumberingEntry {
  headingLevel?: number;
  list?: ListInfo;
}

export interface HeadingSymbol {
  text: string;
  styles: Record<string, string>;
}

export interface ListCounter {
  counts: Map<number, number>;
  previousLevel: number;
  previousIndex: number;
}

function clearDeeperLevels({ counts }: ListCounter, level: number) {
  for (const counted of counts.keys()) if (counted > level) counts.delete(counted);
}

/**
 * If a list begins with "1.1", the next item at level 0 finds no count but a deeper previous
 * level, so it becomes 1 + 1 = 2. Deeper counts are dropped, which makes the item after "2." start
 * at "2.1".
 */
export function nextListOrder(counter: ListCounter, level: number): number {
  // Deeper items have already shown this level as 1.
  const order = (counter.counts.get(level) ?? (counter.previousLevel > level ? 1 : 0)) + 1;
  clearDeeperLevels(counter, level);
  counter.counts.set(level, order);
  return order;
}

/** `step` is the numbers of all levels down to the item's own, joined by dots. */
export function generateListSymbol(list: ListInfo, order: number, step: string) {
  const style = list.listStyle;
  const isChained = style?.format === 'decimal' && CONTINUOUS_DECIMAL_TEMPLATE.test(style.text);
  if (isChained || list.listStyleType === DEFAULT_HEADING_NUMBER_TYPE) {
    return list.level === 0 ? `${step}.` : step;
  }
  // Each placeholder gets the item's own number, whatever its digit: order 2 in `(%1)` with lower
  // Roman gives "(ii)". Without a list style the result is undefined.
  return style?.text.replace(/%\d/g, formatListNumber(order, style.format));
}

/**
 * False for bold is written out as `normal`, whereas false for italic adds nothing.
 */
export function symbolStylesOf({ bold, italic, color, sizePt }: SymbolStyle = {}) {
  const styles: Record<string, string> = {};
  if (bold !== undefined) styles['font-weight'] = bold ? 'bold' : 'normal';
  if (italic) styles['font-style'] = 'italic';
  if (color) styles.color = color;
  if (sizePt) styles['font-size'] = `${sizePt}pt`;
  return styles;
}

/** The number that each heading showed, in document order; undefined for an unnumbered one. */
export function numberHeadings(entries: readonly NumberingEntry[]): (HeadingSymbol | undefined)[] {
  // Stays infinite when no heading has automatic numbers, in which case nothing is restarted
  // either.
  const topNumberedLevel = entries.reduce(
    (top, { headingLevel, list }) =>
      headingLevel && list?.ordered && list.autoLevel ? Math.min(top, headingLevel) : top,
    Number.POSITIVE_INFINITY,
  );
  const counters = new Map<string, ListCounter>();
  // An unnumbered heading above all numbered ones restarts their numbering.
  let lastIsolatingIndex = -1;

  function count(list: ListInfo, isHeading: boolean, index: number): HeadingSymbol | undefined {
    const { listId, level } = list;
    const counter = counters.get(listId) ?? {
      counts: new Map<number, number>(),
      previousLevel: -1,
      previousIndex: -1,
    };
    counters.set(listId, counter);
    let text: string | undefined;
    if (list.ordered) {
      const restarts = isHeading && list.autoLevel && lastIsolatingIndex > counter.previousIndex;
      // One less than the start, because `nextListOrder` adds one: a start of 5 is stored as 4. An
      // explicit start takes precedence over a restart.
      if (list.start !== undefined) counter.counts.set(level, list.start - 1);
      else if (restarts) counter.counts.set(level, 0);
      const order = nextListOrder(counter, level);
      // A level that has not been counted yet shows as 1.
      const steps = Array.from({ length: level + 1 }, (_, at) => counter.counts.get(at) ?? 1);
      text = generateListSymbol(list, order, steps.join('.'));
    } else {
      // A bullet keeps the count of its own level but ends the deeper ones, so "1.1" follows it
      // again.
      clearDeeperLevels(counter, level);
    }
    counter.previousLevel = level;
    counter.previousIndex = index;
    return text ? { text, styles: symbolStylesOf(list.symbolStyle) } : undefined;
  }

  return entries.flatMap(({ headingLevel, list }, index) => {
    const symbol = list && count(list, headingLevel !== undefined, index);
    // Body paragraphs are counted, as they can share a list with headings, but they yield no
    // entry. An unnumbered heading yields undefined, so the result has one entry for each heading.
    if (headingLevel === undefined) return [];
    if (!list && headingLevel < topNumberedLevel) lastIsolatingIndex = index;
    return [symbol];
  });
}
