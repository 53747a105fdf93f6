import { unescapeHtmlEntities } from 'corvane-utils';

/** The text of some HTML and the number of its images, however the service has written it again. */
export function toBareText(html: string): string {
  const text = html.replace(/<(img\b)?[^>]*>/gi, (_, image) => (image ? '<img>' : ''));
  return unescapeHtmlEntities(text).replace(/&nbsp;|\s/g, '');
}
