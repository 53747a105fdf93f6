/**
 * A deep copy of plain objects and lists. Everything in them that is neither (functions, nodes,
 * instances) is shared with the source. Returns nothing for any other value.
 */
export function clone<Source>(source: Source): Source extends object ? Source : undefined {
  const isCopied = typeof source === 'object' && source !== null;
  return (isCopied ? copy(source) : undefined) as Source extends object ? Source : undefined;
}

function copy(source: object): object {
  const copied: object = Array.isArray(source) ? [] : {};
  for (const [key, value] of Object.entries(source)) {
    // A record that holds itself would never end.
    if (value === undefined || value === source) continue;
    Object.assign(copied, { [key]: isPlain(value) ? copy(value) : value });
  }
  return copied;
}

function isPlain(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return Array.isArray(value) || prototype === Object.prototype || prototype === null;
}
