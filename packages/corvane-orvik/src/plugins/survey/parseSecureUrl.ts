/**
 * Parses the URL of something that the page loads; undefined if others could change it on its way.
 * The development service is on the loopback interface.
 */
export function parseSecureUrl(address: string): URL | undefined {
  const url = URL.parse(address, location.href);
  const isSecure =
    url?.protocol === 'https:' || url?.origin === location.origin || url?.hostname === '127.0.0.1';
  return url && isSecure ? url : undefined;
}
