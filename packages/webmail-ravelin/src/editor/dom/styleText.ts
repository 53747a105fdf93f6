import { transUnitToPx } from '../../dom/domUtils.ts';

/** Values by property name, in the order of the style text. */
export type CssMap = Record<string, string>;

/** Quoted strings and parentheses may hold semicolons, as in `url(data:image/png;base64,…)`. */
const declarationPattern =
  /(?:"(?:\\.|[^"\\])*"?|'(?:\\.|[^'\\])*'?|\((?:"(?:\\.|[^"\\])*"?|'(?:\\.|[^'\\])*'?|[^)"'])*\)?|[^;"'(])+/gs;

/**
 * The properties of an element's inline style or of a style text. Lengths are in pixels; properties
 * of Office and of single browsers are left out.
 */
export function parseCSSText(source: HTMLElement | string | null | undefined): CssMap {
  const text = typeof source === 'string' ? source : source?.style.cssText;
  const map: CssMap = {};
  for (const [name, value] of splitStyleText(text)) {
    if (!/moz|webkit|mso/i.test(name)) map[name] = transUnitToPx(value);
  }
  return map;
}

export function formatCSSText(map: CssMap | null | undefined): string {
  return Object.entries(map ?? {})
    .map(([name, value]) => `${name}:${value}`)
    .join(';');
}

/** The names and values of all complete declarations. */
export function splitStyleText(text: string | null | undefined): [name: string, value: string][] {
  return (text?.match(declarationPattern) ?? []).flatMap((declaration) => {
    const colon = declaration.indexOf(':');
    const name = declaration.slice(0, Math.max(colon, 0)).trim();
    const value = declaration.slice(colon + 1).trim();
    return name && value ? [[name, value] as [string, string]] : [];
  });
}

/** Reduces a weight to the two that the editor knows. */
export function convertFontWeight(weight: string | number): '400' | '700' {
  const value = String(weight).trim();
  const number = Number(value);
  return value === 'bold' || value === 'bolder' || (number >= 700 && number <= 1000)
    ? '700'
    : '400';
}
