import ipaddr from 'ipaddr.js';

/** Orders two IPv6 addresses in any of their text forms. Throws when one is no such address. */
export function compareIPv6(first: string, second: string): -1 | 0 | 1 {
  const parts = toGroups(first);
  const others = toGroups(second);
  for (const [index, part] of parts.entries()) {
    const other = others[index] ?? 0;
    if (part !== other) return part < other ? -1 : 1;
  }
  return 0;
}

function toGroups(address: string): number[] {
  // The library would read "::1.2.3.4" as the different address "::ffff:1.2.3.4".
  return ipaddr.IPv6.parse(address.replace(/^::(?=\d+\.)/, '0::')).parts;
}
