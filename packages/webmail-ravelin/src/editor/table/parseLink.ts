import { convertTextToSegments } from 'corvane-utils';
import { element, escapeHtml } from '../../templates/runtime.ts';

/**
 * The text with its web and mail addresses turned into links, as nodes or as markup. Nothing if it
 * holds no address.
 */
export function parseLink(text: string, asHtml: true | 1): string | undefined;
export function parseLink(text: string, asHtml?: false | 0): DocumentFragment | undefined;
export function parseLink(text: string, asHtml?: boolean | 0 | 1) {
  const segments = convertTextToSegments(text);
  if (!segments.some((segment) => segment.type === 'link')) return undefined;
  const html = segments
    .map((segment) => {
      const content = escapeHtml(segment.content);
      return segment.type === 'link' ? element('a', { href: segment.url }, content) : content;
    })
    .join('');
  return asHtml ? html : document.createRange().createContextualFragment(html);
}
