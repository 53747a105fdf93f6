/**
 * Splits, compares and rewrites tab locations as plain strings, without decoding them. A missing
 * part counts as empty, and a present query or fragment keeps its leading "?" or "#". The module
 * type is the first path segment: one function adds it, and its counterpart strips it again.
 */
export type TabLocation = { pathname: string; search: string; hash: string };

/** Completes a partial location, or splits a string into path, query and fragment. */
export function toTabLocation(value: string | Partial<TabLocation>): TabLocation {
  if (typeof value !== 'string') {
    return { pathname: value.pathname ?? '', search: value.search ?? '', hash: value.hash ?? '' };
  }
  // "/a?b#c?d" splits into "/a", "?b" and "#c?d". The `s` flag lets a fragment contain line
  // breaks, which would otherwise make the match fail.
  const [, pathname = '', search = '', hash = ''] = /^([^?#]*)(\?[^#]*)?(#.*)?$/s.exec(value) ?? [];
  return { pathname, search, hash };
}

export function isIdenticalLocation(one: Partial<TabLocation>, other: Partial<TabLocation>) {
  const a = toTabLocation(one);
  const b = toTabLocation(other);
  return a.pathname === b.pathname && a.search === b.search && a.hash === b.hash;
}

export function prependLocationWithModuleType<Location extends Partial<TabLocation>>(
  location: Location,
  moduleType: string,
): Location & { pathname: string } {
  const rest = (location.pathname ?? '').replace(/^\/+/, '');
  return { ...location, pathname: rest ? `/${moduleType}/${rest}` : `/${moduleType}` };
}

export function removePrependedModuleTypeOfLocation<Location extends Partial<TabLocation>>(
  location: Location,
  moduleType: string,
): Location & { pathname: string } {
  const path = (location.pathname ?? '').replace(/^\//, '');
  // The slash keeps "mail" from matching "mailbox/1". With "mail", "/mail/1" becomes "/1" and
  // "/mail" becomes "".
  const hasType = path === moduleType || path.startsWith(`${moduleType}/`);
  return { ...location, pathname: hasType ? path.slice(moduleType.length) : path };
}

export function getModuleTypeOfLocation({ pathname }: TabLocation): string {
  return pathname.replace(/^\//, '').split('/', 1)[0] ?? '';
}
