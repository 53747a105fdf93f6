/**
 * Chromium loads no documents of a scheme of our own, so the pages of an application scheme live
 * on a reserved origin named after it: there, "scheme://dist/a.html" is
 * "https://scheme.localhost/dist/a.html".
 */
export function originOfScheme(scheme: string): string {
  return `https://${scheme}.localhost`;
}

/**
 * The URL of a window that has not got its page yet. It belongs to the same site as the pages of the
 * given scheme, so that the first of them loads in the process that the browser starts with. By
 * default it has a port that no browser connects to.
 */
export function getBlankPage(name: string, pageScheme: string | undefined, port = 1): string {
  return pageScheme ? `${originOfScheme(pageScheme)}:${port}/${name}` : `data:text/html,${name}`;
}

export function isBlankPage(url: string): boolean {
  return /^(https:\/\/[^/]+\.localhost:\d+\/|data:text\/html,)/.test(url);
}

interface Schemes {
  has(scheme: string): boolean;
}

/** A URL as the browser knows it. */
export function toBrowserUrl(url: string, schemes: Schemes): string {
  const [, scheme = '', rest = ''] = /^([a-z][a-z\d.-]*):\/\/(.*)$/is.exec(url) ?? [];
  return schemes.has(scheme.toLowerCase())
    ? `${originOfScheme(scheme.toLowerCase())}/${rest}`
    : url;
}

/** A URL as the application knows it. */
export function toApplicationUrl(url: string, schemes: Schemes): string {
  const [, scheme = '', rest = ''] = /^https:\/\/([a-z\d.-]+)\.localhost\/(.*)$/is.exec(url) ?? [];
  return schemes.has(scheme) ? `${scheme}://${rest}` : url;
}
