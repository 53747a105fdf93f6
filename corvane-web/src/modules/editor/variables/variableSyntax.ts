/** Marks a variable in a body that the legacy editor wrote. */
export const VARIABLE_IMPORTED_LINEHEIGHT_CLASSNAME = 'variable-imported-lineheight';

export const formatVariable = (name: string) => `\${${name}}`;

/** The mail-merge variables of a text, from left to right. */
export function getMatchedAllVariables(
  text: string,
): { index: number; text: string; name: string }[] {
  return [...text.matchAll(/\$\{([^{}]+)\}/g)].map((match) => ({
    index: match.index,
    text: match[0],
    name: match[1] ?? '',
  }));
}
