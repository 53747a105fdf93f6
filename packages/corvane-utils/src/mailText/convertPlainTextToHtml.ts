import { breakableSpaces } from './breakableSpaces.ts';
import { escapeHtmlEntities } from './escapeHtmlEntities.ts';

/** Turns a plain text into HTML that shows the same lines and the same runs of spaces. */
export function convertPlainTextToHtml(text: string): string {
  return escapeHtmlEntities(text)
    .replace(/\r\n|\r|\n/g, '<br>')
    .replace(/\s+/g, (run) => breakableSpaces(run.length, '&nbsp;'));
}
