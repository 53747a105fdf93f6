import * as domHelper from '../dom/domHelper.ts';
import type { Editor } from '../types.ts';

const textStyles = [
  ...['color', 'background-color', 'font-family', 'font-size', 'font-style', 'font-weight'],
] as const;

function isCaretInText(editor: Editor): boolean {
  const { startContainer } = editor.selection.getRange();
  const line = domHelper.findParent(startContainer, domHelper.isBlockElm, true);
  return !domHelper.isEmptyBlock(line ?? editor.getBody());
}

/**
 * Makes a single pasted line continue that of the caret. Words copied from a heading bring its element
 * along, which would break the line.
 */
export function joinLine(editor: Editor, pasted: HTMLElement): void {
  const [line, ...others] = [...pasted.querySelectorAll<HTMLElement>('*')].filter(
    domHelper.isBlockElm,
  );
  if (!line?.matches('p, div, h1, h2, h3, h4, h5, h6') || others.length > 0) return;
  if (line.parentElement !== pasted || pasted.querySelector('br')) return;
  const isAlone = [...pasted.childNodes].every(
    (node) => node === line || (domHelper.isText(node) && node.data.trim() === ''),
  );
  if (!isAlone || !isCaretInText(editor)) return;
  const words = pasted.ownerDocument.createElement('span');
  for (const name of textStyles) {
    words.style.setProperty(name, line.style.getPropertyValue(name));
  }
  words.append(...line.childNodes);
  pasted.replaceChildren(...(words.style.length > 0 ? [words] : words.childNodes));
}
