import { readHtmlTags } from './readHtmlTags.ts';

/** The browser lays out what a multi-column element contains several times, for each one around it. */
const maxNestedColumns = 3;

const columnDeclaration = /\bcolumn(?:s|-count|-width)\s*:/i;
const voidTag = /^(?:area|base|br|col|embed|hr|img|input|link|meta|param|source|track|wbr)$/;

/** The last parts of the selectors whose rules create columns: "div.a > p.b, i" has "p.b" and "i". */
function findColumnSelectors(styleSheet: string): string[] {
  const parts = styleSheet.split('{');
  return parts.flatMap((part, index) => {
    const [declarations = ''] = part.split('}', 1);
    if (index === 0 || !columnDeclaration.test(declarations)) return [];
    const selectors = parts[index - 1]?.split('}').at(-1) ?? '';
    return selectors.split(',').map(
      (selector) =>
        selector
          .trim()
          .split(/[\s>+~]+/)
          .at(-1) ?? '',
    );
  });
}

/** Whether multi-column elements nest so deep that laying them out would freeze the page. */
export function nestsColumns(html: string): boolean {
  if (!/column/i.test(html)) return false;
  const tags = [...readHtmlTags(html)];
  const selectors = tags.flatMap(({ styleSheet }) => findColumnSelectors(styleSheet));
  const hasGeneralSelector = selectors.some((selector) => /^(?:[*:[]|$)/.test(selector));
  const names = new Set(
    selectors.flatMap((selector) => selector.toLowerCase().match(/[\w-]+/g) ?? []),
  );

  function hasColumns(name: string, attributes: string): boolean {
    if (columnDeclaration.test(attributes) || hasGeneralSelector || names.has(name)) return true;
    if (names.size === 0) return false;
    const [, values = ''] = /\b(?:class|id)\s*=\s*("[^"]*|'[^']*|\S+)/i.exec(attributes) ?? [];
    return (values.toLowerCase().match(/[\w-]+/g) ?? []).some((value) => names.has(value));
  }

  const open: { name: string; hasColumns: boolean }[] = [];
  const openCounts = new Map<string, number>();
  const count = (name: string, change: number) => {
    openCounts.set(name, (openCounts.get(name) ?? 0) + change);
  };
  let depth = 0;

  /** Closes what was left open inside, too. */
  function close(name: string) {
    if (!openCounts.get(name)) return;
    for (let element = open.pop(); element; element = open.pop()) {
      count(element.name, -1);
      if (element.hasColumns) depth--;
      if (element.name === name) return;
    }
  }

  for (const { name, isEndTag, attributes } of tags) {
    if (isEndTag) close(name);
    else if (!voidTag.test(name)) {
      const element = { name, hasColumns: hasColumns(name, attributes) };
      open.push(element);
      count(name, 1);
      if (element.hasColumns && ++depth > maxNestedColumns) return true;
    }
  }
  return false;
}
