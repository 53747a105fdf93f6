/*
 * Gathers what describes the page around a record: addresses, title, screen, connection and the
 * tags of a meta element. The globals are typed as optional, so the same code runs where there is
 * no page, and both exported functions then return an empty record. Apart from an address supplied
 * by `getUrl`, the addresses and the query pass through `filterUrlQuery` with the caller's ignored
 * keys.
 */
import { filterUrlQuery } from './queries.ts';

/** What the main process lacks. */
interface PageGlobals {
  document?: {
    title: string;
    referrer: string;
    querySelector(selector: string): { getAttribute(name: string): string | null } | null;
  };
  location?: { href: string; origin: string; hash: string; search: string };
  devicePixelRatio?: number;
  screen?: { width: number; height: number };
  navigator?: { connection?: { effectiveType?: string; type?: string } };
}

const page = globalThis as PageGlobals;

/** The pairs of a text such as "a=1,b=2". */
function parseTags(text: string, separator: string): Record<string, string> {
  const pairs = text.split(separator).flatMap((pair) => {
    // Only the first "=" separates: "a=1, b=x=y" gives `a` as "1" and `b` as "x=y". Pairs without
    // a key are dropped, and of equal keys the last wins.
    const [key = '', ...value] = pair.trim().split('=');
    return key ? [[key, value.join('=')]] : [];
  });
  return Object.fromEntries(pairs);
}

/** What the page's "page-tag" element says. */
export function getPageTag(): Record<string, string> {
  const tag = page.document?.querySelector('meta[name="page-tag"]');
  return parseTags(tag?.getAttribute('content') ?? '', ',');
}

export interface PageInfo {
  url: string;
  origin_url: string;
  referrer: string;
  title: string;
  hash: string;
  query: string;
  dpr: number;
  /** The size of the screen, such as "1920x1080". */
  sr: string;
  net_type: string;
}

/** Where a record comes from; empty outside a page. */
export function getCommonInfo(
  ignoredKeys: readonly string[] | undefined,
  { getUrl }: { getUrl?: (() => string) | undefined },
): PageInfo | Record<string, never> {
  const { document, location, screen, navigator, devicePixelRatio } = page;
  if (!document || !location) return {};
  const filter = (url: string) => filterUrlQuery(url, ignoredKeys);
  // Not every browser has `connection`; without it `net_type` is empty.
  const { effectiveType, type } = navigator?.connection ?? {};
  return {
    url: getUrl ? getUrl() : filter(location.href),
    origin_url: filter(location.origin),
    referrer: filter(document.referrer),
    title: document.title,
    hash: location.hash,
    query: filter(location.search),
    dpr: devicePixelRatio || 1,
    sr: screen ? `${screen.width}x${screen.height}` : '',
    net_type: effectiveType || type || '',
  };
}
