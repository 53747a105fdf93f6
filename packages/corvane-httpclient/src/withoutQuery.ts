/** A URL as it may be logged: what follows its path can hold a token, a code or a mail. */
export function withoutQuery(url: string): string {
  return url.split(/[?#]/, 1)[0] ?? url;
}
