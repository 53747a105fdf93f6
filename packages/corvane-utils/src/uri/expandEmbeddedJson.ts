import { jsonParse } from 'corvane-spec';

/** Turns texts that hold JSON into what they hold, at any depth; a cycle ends in "<circular>". */
export function expandEmbeddedJson(
  value: unknown,
  { visitedNodes = [] }: { visitedNodes?: readonly object[] } = {},
): unknown {
  if (typeof value === 'string') {
    const parsed = jsonParse(value);
    return parsed.isOk() ? expandEmbeddedJson(parsed.value, { visitedNodes }) : value;
  }
  if (typeof value !== 'object' || value === null) return value;
  if (visitedNodes.includes(value)) return '<circular>';

  const expand = (child: unknown) =>
    expandEmbeddedJson(child, { visitedNodes: [...visitedNodes, value] });
  if (Array.isArray(value)) return value.map(expand);
  return Object.fromEntries(Object.entries(value).map(([key, child]) => [key, expand(child)]));
}
