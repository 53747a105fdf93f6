const isIpAddress = (host: string) => /^(?:[\d.]+|\[.*\])$/.test(host);

/** The account's own service is always covered. */
export function isUrlAllowed(url: string, domains: readonly string[], apiOrigin: string): boolean {
  const target = URL.parse(url, apiOrigin);
  if (!target || !/^https?:$/.test(target.protocol)) return false;
  if (target.origin === URL.parse(apiOrigin)?.origin) return true;
  const host = target.hostname;
  return domains.some(
    (domain) => host === domain || (domain && !isIpAddress(host) && host.endsWith(`.${domain}`)),
  );
}
