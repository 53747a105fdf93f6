const attachmentPath = /^\/attachment\/download(?:ex)?(?:\/|$)/;

/** Parses an image source of a compose body, if it points at the account's own attachments. */
export function resolveEditorAttachmentUrl(src: string, origin: string): URL | undefined {
  const isRootRelative = src.startsWith('/') && !src.startsWith('//');
  const url = URL.parse(isRootRelative ? origin + src : src);
  if (!url || (url.protocol !== 'http:' && url.protocol !== 'https:')) return undefined;
  if (url.origin !== origin || url.username || url.password) return undefined;
  return attachmentPath.test(url.pathname) ? url : undefined;
}
