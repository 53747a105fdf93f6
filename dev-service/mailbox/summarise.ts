import { decode } from 'html-entities';

const summaryLength = 160;

/** The first words of a body, as lists show them. */
export function summarise(body: string, isHtml: boolean): string {
  const start = isHtml ? decode(withoutMarkup(body)) : body.slice(0, summaryLength * 4);
  return start.replace(/\s+/g, ' ').trim().slice(0, summaryLength);
}

function withoutMarkup(html: string): string {
  return html
    .replace(/<!--[\s\S]*?-->|<(style|script|title)\b[\s\S]*?<\/\1\s*>/gi, '')
    .replace(/<[^>]*>/g, ' ');
}
