import { lookup } from 'node:dns/promises';
import ipaddr from 'ipaddr.js';
import { LRUCache } from 'lru-cache';

type Resolve = (hostname: string) => Promise<{ address: string }[]>;

const isPublic = (address: string) => ipaddr.process(address).range() === 'unicast';

/**
 * Recognises hosts on this machine and in private networks, also by a public name that leads there.
 * A name that this process can't resolve counts as public: a proxy may know it.
 */
export function createPrivateHostCheck(
  resolve: Resolve = (hostname) => lookup(hostname, { all: true }),
): (hostname: string) => Promise<boolean> {
  const known = new LRUCache<string, Promise<boolean>>({ max: 500, ttl: 60_000 });

  async function check(hostname: string): Promise<boolean> {
    const address = hostname.replace(/^\[|\]$/g, '');
    if (ipaddr.isValid(address)) return !isPublic(address);
    if (/(?:^|\.)localhost\.?$/.test(hostname)) return true;
    const found = await resolve(hostname).catch(() => []);
    return found.some((entry) => !isPublic(entry.address));
  }

  return (hostname) => {
    const checked = known.get(hostname) ?? check(hostname);
    known.set(hostname, checked);
    return checked;
  };
}
