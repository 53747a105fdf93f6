import { createHmac, randomBytes } from 'node:crypto';

/** Links are valid for as long as the service's process runs. */
const secret = randomBytes(32);

export const renditionPath = '/preview/rendition';

const sign = (query: URLSearchParams) =>
  createHmac('sha256', secret).update(query.toString()).digest('base64url');

export const signQuery = (query: URLSearchParams) => `${query}&signature=${sign(query)}`;

/** Frames and images send no token, so a preview's URL carries a signature instead. */
export function createPreviewLink(origin: string, file: URLSearchParams): string {
  return `${origin}${renditionPath}?${signQuery(file)}`;
}

export function isSignedPreviewLink(query: URLSearchParams): boolean {
  const file = new URLSearchParams(query);
  file.delete('signature');
  return query.get('signature') === sign(file);
}
