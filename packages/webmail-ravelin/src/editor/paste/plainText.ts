import { convertPlainTextToHtml } from 'corvane-utils';
import { element } from '../../templates/runtime.ts';
import { blockDefaultStyle } from '../dom/domHelper.ts';
import { parseLink } from '../table/parseLink.ts';

/** Lines as markup, with their addresses as links. Empty lines are dropped. */
export function prepareForPlainPaste(text: string): string {
  const lines = text
    .split(/\r\n|\r|\n/)
    .filter(Boolean)
    .map((line) => parseLink(line, true) ?? convertPlainTextToHtml(line));
  // The first and the last line join the lines at the caret.
  const first = lines.shift();
  const last = lines.pop();
  const between = lines.map((line) => element('div', { style: blockDefaultStyle }, line));
  if (first === undefined) return '';
  if (last === undefined) return element('span', {}, first);
  if (between.length === 0) between.push('<br>');
  return [element('span', {}, first), ...between, element('span', {}, last)].join('');
}
