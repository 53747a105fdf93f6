/*
 * Cuts the `style` attributes under a body down to the properties that the filter keeps, and for
 * Office content drops classes and `lang` too. Tables go first: inherited properties on which the
 * cells agree move up to the table, and the pass over styled elements then cleans whatever
 * remains. Both steps share one reader, whose cache lasts for a single call.
 */
import * as domUtils from '../../dom/domUtils.ts';
import { filterCssMap, inheritCssNames } from '../core/contentHelpers.ts';
import { EDITOR_WRAP_CLASS } from '../dom/domHelper.ts';
import { type CssMap, formatCSSText, parseCSSText } from '../dom/styleText.ts';
import { getAllCellsInTable } from '../table/tableOperations.ts';

/** Shortens the inline styles to what makes sense in a mail. */
export function cleanStyles(body: HTMLElement, isFromOffice: boolean): void {
  const readStyle = createStyleReader();
  for (const table of domUtils.find(body, 'table', true)) {
    moveCommonStyles(table as HTMLTableElement, readStyle);
  }
  for (const element of domUtils.find(body, '[style]', true)) {
    writeStyle(element, readStyle(element).text);
  }
  if (!isFromOffice) return;
  // Without their style sheet, the classes mean nothing.
  for (const element of domUtils.find(body, `[class]:not(.${EDITOR_WRAP_CLASS})`, true)) {
    element.removeAttribute('class');
  }
  for (const element of domUtils.find(body, '[lang]', true)) element.removeAttribute('lang');
}

interface CleanStyle {
  map: CssMap;
  text: string;
}

type StyleReader = (element: HTMLElement) => CleanStyle;

/** The cells of a sheet share a few styles, each of which is cleaned once. */
function createStyleReader(): StyleReader {
  // Keyed by the attribute's text, so rewriting an element's style makes no entry stale: the new
  // text is another key.
  const styles = new Map<string, CleanStyle>();
  return (element) => {
    const style = element.getAttribute('style') ?? '';
    const known = styles.get(style);
    if (known) return known;
    const map = joinBorder(filterCssMap(parseCSSText(style)));
    const clean = { map, text: formatCSSText(map) };
    styles.set(style, clean);
    return clean;
  };
}

/**
 * The parts `1px`, `solid` and `rgb(1, 2, 3)` become `border:1px solid rgb(1, 2, 3)`, since
 * brackets are cut out before the test for blanks. With `1px 2px` or a missing part, the map stays
 * as it is.
 */
function joinBorder(map: CssMap): CssMap {
  const { 'border-width': width, 'border-style': style, 'border-color': color, ...others } = map;
  const parts = [width, style, color];
  // Different sides have no shorthand.
  const isSame = parts.every((part) => part && !/\s/.test(part.replace(/\(.*?\)/g, '')));
  return isSame ? { ...others, border: parts.join(' ') } : map;
}

const isInherited = (name: string) => inheritCssNames.has(name) || name === 'white-space';

/** What all cells inherit anyway is written once for the table: that can be half of its size. */
function moveCommonStyles(table: HTMLTableElement, readStyle: StyleReader): void {
  const cells = getAllCellsInTable(table);
  // Cells with equal style texts get the same object from the reader, so the set has one entry per
  // text.
  const [first, ...others] = new Set(cells.map((cell) => readStyle(cell)));
  const common = Object.entries(first?.map ?? {}).filter(
    ([name, value]) => isInherited(name) && others.every(({ map }) => map[name] === value),
  );
  if (!first || common.length === 0 || cells.length < 2) return;
  const commonMap = Object.fromEntries(common);
  const rests = new Map(
    [first, ...others].map((style) => {
      const rest = Object.entries(style.map).filter(([name]) => !(name in commonMap));
      return [style, formatCSSText(Object.fromEntries(rest))];
    }),
  );
  for (const cell of cells) writeStyle(cell, rests.get(readStyle(cell)) ?? '');
  // The common values come last and win over the table's own, as they did in the cells.
  writeStyle(table, formatCSSText({ ...readStyle(table).map, ...commonMap }));
}

function writeStyle(element: HTMLElement, text: string): void {
  if (element.getAttribute('style') === text) return;
  if (text) element.setAttribute('style', text);
  else element.removeAttribute('style');
}
