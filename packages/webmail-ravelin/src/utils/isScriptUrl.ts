/** Such a link would run in the page that shows it. */
export function isScriptUrl(url: string): boolean {
  return URL.parse(url, 'http://localhost')?.protocol === 'javascript:';
}
