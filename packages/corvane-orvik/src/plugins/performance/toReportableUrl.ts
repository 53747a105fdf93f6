/**
 * The path of one of the application's own files. Of all else only the scheme: hosts and paths can
 * tell who wrote a mail or name a file, and queries hold tokens.
 */
export function toReportableUrl(url: string): string {
  const parsed = URL.parse(url);
  if (!parsed) return '';
  const isOwnFile = parsed.origin === location.origin && parsed.protocol === location.protocol;
  return isOwnFile ? parsed.pathname : parsed.protocol;
}
