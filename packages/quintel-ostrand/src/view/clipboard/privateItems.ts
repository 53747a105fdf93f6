import {
  DATA_CLIPBORAD_OSTRAND,
  findClipboardCarrier,
} from '../../model/serializers/clipboardTree.ts';

// Where a system keeps only the HTML of a copy, the other data travel as attributes of one element.

export type ClipboardItems = readonly (readonly [type: string, data: string])[];

const PREFIX = 'data-identifier-';
/** Attribute names can't have a slash. */
export const SLASH_PLACEHOLDER = '_slash_';

const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html');

export function readClipboardDataFromHtml(html: string): ClipboardItems {
  // Most HTML carries nothing, and reading all of it takes time.
  if (!html.includes(DATA_CLIPBORAD_OSTRAND)) return [];
  const carrier = findClipboardCarrier(parse(html)) as Element | null;
  return [...(carrier?.attributes ?? [])]
    .filter(({ name, value }) => name.startsWith(PREFIX) && value !== '')
    .map(({ name, value }) => [
      name.slice(PREFIX.length).replaceAll(SLASH_PLACEHOLDER, '/'),
      value,
    ]);
}

export function writeDataTransferToHtml(html: string, items: ClipboardItems): string {
  if (!Array.isArray(items) || items.length === 0) return html;
  const page = parse(html);
  const carrier = findClipboardCarrier(page) as Element | null;
  for (const [type, data] of items) {
    if (typeof type !== 'string' || typeof data !== 'string') continue;
    carrier?.setAttribute(`${PREFIX}${type.replaceAll('/', SLASH_PLACEHOLDER)}`, data);
  }
  return page.body.innerHTML;
}
