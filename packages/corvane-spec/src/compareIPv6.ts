import ipaddr from 'ipaddr.js';

/** Orders two IPv6 addresses in any of their text forms. Throws when one is no such address. */
export function compareIPv6(first: string, second: string): -1 | 0 | 1 {
  const { parts } = ipaddr.IPv6.parse(first);
  const { parts: others } = ipaddr.IPv6.parse(second);
  for (const [index, part] of parts.entries()) {
    const other = others[index] ?? 0;
    if (part !== other) return part < other ? -1 : 1;
  }
  return 0;
}
