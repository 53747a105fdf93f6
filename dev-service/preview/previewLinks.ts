import { createHmac } from 'node:crypto';

export const renditionPath = '/preview/rendition';

const sign = (secret: string, query: URLSearchParams) =>
  createHmac('sha256', secret).update(query.toString()).digest('base64url');

/** Frames and images send no token, so a preview's URL carries a signature instead. */
export function createPreviewLink(origin: string, secret: string, file: URLSearchParams): string {
  return `${origin}${renditionPath}?${file}&signature=${sign(secret, file)}`;
}

export function isSignedPreviewLink(secret: string, query: URLSearchParams): boolean {
  const file = new URLSearchParams(query);
  file.delete('signature');
  return query.get('signature') === sign(secret, file);
}
