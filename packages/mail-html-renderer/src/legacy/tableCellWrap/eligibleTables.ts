import {
  disableScaleAttribute,
  measuringAttribute,
  scaleWrapClass,
} from '../scaling/analyseBody.ts';

/** The width, and what else would limit it. */
const TABLE_SIZING_PROPERTIES = [
  'width',
  'min-width',
  'max-width',
  'inline-size',
  'min-inline-size',
  'max-inline-size',
] as const;

const FIXED_CSS_WIDTH = /^\+?(\d*\.?\d+)(?:px|pt|pc|in|cm|mm|q)$/i;
const FIXED_LEGACY_WIDTH = /^\+?(\d*\.?\d+)(?:px)?$/i;

export interface SizingRule {
  selector: string;
  /** It always holds, and gives an absolute width and no limit. */
  isFixed: boolean;
}

const isPositiveFixedWidth = (width: string, pattern: RegExp) =>
  Number(pattern.exec(width.trim())?.[1]) > 0;

const declares = (style: CSSStyleDeclaration, property: string) =>
  style.getPropertyValue(property) !== '';

/** `all` resets the width, too. */
const hasSizingConstraint = (style: CSSStyleDeclaration) =>
  ['all', ...TABLE_SIZING_PROPERTIES.slice(1)].some((property) => declares(style, property));

const hasTableSizingDeclaration = (style: CSSStyleDeclaration) =>
  declares(style, 'width') || hasSizingConstraint(style);

/** Appends the rules that size tables. Returns false if a list of rules can't be read. */
export function collectSizingRules(
  rules: CSSRuleList,
  sizingRules: SizingRule[],
  isConditional = false,
): boolean {
  for (const rule of rules) {
    // The rules belong to the frame, so `instanceof` doesn't know them.
    const { style, selectorText, cssRules, media, styleSheet } = rule as Partial<
      CSSStyleRule & CSSImportRule
    >;
    if (style && selectorText !== undefined && hasTableSizingDeclaration(style)) {
      const isFixed =
        !isConditional &&
        !hasSizingConstraint(style) &&
        isPositiveFixedWidth(style.width, FIXED_CSS_WIDTH);
      sizingRules.push({ selector: selectorText, isFixed });
    }
    try {
      if (styleSheet) {
        const mediaText = media?.mediaText.trim().toLowerCase() ?? '';
        const isLimited = isConditional || !['', 'all'].includes(mediaText);
        if (!collectSizingRules(styleSheet.cssRules, sizingRules, isLimited)) return false;
      }
      if (cssRules && !collectSizingRules(cssRules, sizingRules, true)) return false;
    } catch {
      // A style sheet of another origin.
      return false;
    }
  }
  return true;
}

function isEligible(table: HTMLTableElement, sizingRules: readonly SizingRule[]): boolean {
  const isOurs =
    table.getAttribute(measuringAttribute) === '1' || table.classList.contains(scaleWrapClass);
  if (isOurs || table.getAttribute(disableScaleAttribute) === '1') return false;
  const matching: SizingRule[] = [];
  try {
    for (const rule of sizingRules) if (table.matches(rule.selector)) matching.push(rule);
  } catch {
    // The selector is beyond the browser, so nobody knows what it does to the table.
    return false;
  }
  if (matching.some(({ isFixed }) => !isFixed) || hasSizingConstraint(table.style)) return false;
  if (table.style.width) return isPositiveFixedWidth(table.style.width, FIXED_CSS_WIDTH);
  const width = table.getAttribute('width');
  if (width !== null) return isPositiveFixedWidth(width, FIXED_LEGACY_WIDTH);
  return matching.length > 0;
}

/** The tables whose width is certain to be fixed by the mail's own styles. */
export function collectTableCellWrapEligibleTables(body: HTMLElement): Set<HTMLTableElement> {
  const tables = [...body.querySelectorAll('table')];
  const sizingRules: SizingRule[] = [];
  if (tables.length === 0) return new Set();
  try {
    for (const sheet of body.ownerDocument.styleSheets) {
      if (!collectSizingRules(sheet.cssRules, sizingRules)) return new Set();
    }
  } catch {
    return new Set();
  }
  return new Set(tables.filter((table) => isEligible(table, sizingRules)));
}
