import { decode } from 'html-entities';

const SUMMARY_LENGTH = 200;
const SCANNED_HTML_LENGTH = 50_000;

const invisibleHtml = /<(head|style|script)\b.*?(?:<\/\1>|$)|<!--.*?(?:-->|$)|<[^>]*>?/gis;

/** The beginning of a mail's text, for its row. Rough, because a real HTML parser is too slow here. */
export function summarize({ text, html }: { text: string; html: string }): string {
  const source =
    text.trim() || decode(html.slice(0, SCANNED_HTML_LENGTH).replace(invisibleHtml, ' '));
  const beginning = source.trimStart().slice(0, 10 * SUMMARY_LENGTH);
  return beginning.replace(/\s+/g, ' ').slice(0, SUMMARY_LENGTH).trimEnd().toWellFormed();
}
