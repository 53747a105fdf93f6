/**
 * What the application's own pages may load. Scripts come from the application alone, so nothing
 * that a mail brings along can run. Mails do bring their own styles, pictures and fonts, pages talk
 * to the mail service wherever it stands, and previews show documents of others in frames.
 */
export function buildContentSecurityPolicy(schemes: Iterable<string>): string {
  const content = ['*', 'data:', 'blob:', ...[...schemes].map((scheme) => `${scheme}:`)].join(' ');
  return [
    "default-src 'none'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "worker-src 'self' blob:",
    "manifest-src 'self'",
    `style-src ${content} 'unsafe-inline'`,
    `img-src ${content}`,
    `media-src ${content}`,
    `font-src ${content}`,
    `connect-src ${content}`,
    // Requests of frames are guarded by `WindowFrames`; a data URL would load without a request.
    `frame-src ${content.replace(' data:', '')}`,
    // The classic editor's frame finds a draft's pictures at the mail service.
    "base-uri 'self' http: https:",
    "form-action 'none'",
  ].join('; ');
}
