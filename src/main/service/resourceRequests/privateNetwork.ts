import { lookup } from 'node:dns/promises';
import ipaddr from 'ipaddr.js';
import { LRUCache } from 'lru-cache';

type Resolve = (hostname: string) => Promise<{ address: string }[]>;

/** Where proxies on this machine can place every name of the web. */
const proxiedHosts = ipaddr.IPv4.parseCIDR('198.18.0.0/15');

function isPublic(address: string): boolean {
  const given = ipaddr.process(address);
  // In a network without IPv4, a gateway's address stands for a host, and ends with the host's own.
  const isOfGateway = given.range() === 'rfc6052';
  const host = isOfGateway ? ipaddr.fromByteArray(given.toByteArray().slice(-4)) : given;
  const isProxied = host instanceof ipaddr.IPv4 && host.match(proxiedHosts);
  return isProxied || host.range() === 'unicast';
}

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
