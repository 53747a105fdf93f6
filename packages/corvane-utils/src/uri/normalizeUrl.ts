/** Completes the target of a link as people write it; nothing for one that leads nowhere. */
export function normalizeUrl(url: string | undefined): string | undefined {
  if (!url) return undefined;
  if (url.startsWith('#')) return url;
  if (url.startsWith('//')) return `https:${url}`;
  if (url.startsWith('/') || url.startsWith('./')) return undefined;
  return url.includes(':') ? url : `http://${url}`;
}
