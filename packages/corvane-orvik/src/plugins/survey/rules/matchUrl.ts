import type { UrlRuleGroup } from '../types.ts';

/** The parts of a negative look-ahead, which patterns may contain. */
const lookAhead = /(\(\(\?!|\)\.\)\*)/;

function toExpression(pattern: string): RegExp | undefined {
  const source = pattern
    .split(lookAhead)
    .map((part, index) =>
      // Every second part is a separator.
      index % 2 === 1 ? part : part.replace(/[/?.]/g, '\\$&').replaceAll('*', '.*'),
    )
    .join('');
  try {
    return new RegExp(source);
  } catch {
    return undefined;
  }
}

const matches = (pattern: string): boolean =>
  location.href.startsWith(pattern) || (toExpression(pattern)?.test(location.href) ?? false);

/** Whether the page's URL matches the pattern, or the groups of patterns if there are any. */
export function checkMatchHref(pattern: string, groups: readonly UrlRuleGroup[] = []): boolean {
  if (groups.length === 0) return matches(pattern);
  const matchesAny = (type: UrlRuleGroup['type']) => {
    const { children = [] } = groups.find((group) => group.type === type) ?? {};
    return children.length > 0 ? children.some(({ value = '' }) => matches(value)) : undefined;
  };
  return (matchesAny('include') ?? true) && !matchesAny('except');
}
