/**
 * Ranks selectors by counting their ids, class-like items and type names with regular expressions,
 * then comparing the counts from left to right.
 */
export type CssSpecificity = readonly [ids: number, classes: number, types: number];

const quotedOrEscaped = /\\.|"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'/gs;
const idItem = /#[\w-]+/g;
const classLikeItem = /\.[\w-]+|\[[^\]]*\]|::?[\w-]+(?:\([^)]*\))?/g;
const typeItem = /[a-z][\w-]*/gi;

/** The specificity of one selector (no commas). */
export function getCssSpecificity(selector: string): CssSpecificity {
  const text = selector.replace(quotedOrEscaped, '');
  const count = (source: string, pattern: RegExp) => source.match(pattern)?.length ?? 0;
  // Names of classes and ids would otherwise count as types: `a.btn#x` leaves just `a`, which
  // gives [1, 1, 1].
  const rest = text.replace(classLikeItem, ' ').replace(idItem, ' ');
  return [count(text, idItem), count(text, classLikeItem), count(rest, typeItem)];
}

export function compareSpecificity(a: CssSpecificity, b: CssSpecificity): number {
  return a[0] - b[0] || a[1] - b[1] || a[2] - b[2];
}
