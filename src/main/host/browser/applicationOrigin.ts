/**
 * Chromium loads no documents of a scheme of our own, so the pages of an application scheme live
 * on a reserved origin named after it: there, "scheme://dist/a.html" is
 * "https://scheme.localhost/dist/a.html".
 */
export function originOfScheme(scheme: string): string {
  return `https://${scheme}.localhost`;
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
