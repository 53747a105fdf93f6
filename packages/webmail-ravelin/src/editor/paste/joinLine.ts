import { findWordsBeside, takeJoiningLines } from 'corvane-utils/dom';
import * as domHelper from '../dom/domHelper.ts';
import { takeLineEnd } from '../insert/lineEnd.ts';
import type { Editor } from '../types.ts';

const textStyles = [
  ...['color', 'background-color', 'font-family', 'font-size', 'font-style', 'font-weight'],
] as const;

/** Takes the words of a line out of its element and those around it, but with their look. */
function takeWords(line: HTMLElement, pasted: HTMLElement): Node[] {
  let words: Node[] = [...line.childNodes];
  line.replaceChildren();
  for (let element = line; element !== pasted; element = element.parentElement ?? pasted) {
    const isBlock = domHelper.isBlockElm(element);
    const wrapper = isBlock
      ? pasted.ownerDocument.createElement('span')
      : (element.cloneNode() as HTMLElement);
    if (isBlock) {
      for (const name of textStyles) {
        wrapper.style.setProperty(name, element.style.getPropertyValue(name));
      }
      if (wrapper.style.length === 0) continue;
    }
    wrapper.append(...words);
    words = [wrapper];
  }
  for (let element = line; element !== pasted && !element.hasChildNodes(); ) {
    const parent = element.parentElement ?? pasted;
    element.remove();
    element = parent;
  }
  return words;
}

const isInLine = (node: Node | undefined) => !!node && !domHelper.isBlockElm(node);

/**
 * Makes what is pasted continue the line of the caret. The first and the last line would bring their
 * elements along, which break it. Whole lines that are pasted at the start of a line stay in front of it.
 */
export function joinLine(editor: Editor, pasted: HTMLElement): void {
  const range = editor.selection.getRange();
  const beside = findWordsBeside(range.toNative());
  const lineEnd = takeLineEnd(pasted);
  const isInCell = domHelper.findParentByTagName(range.startContainer, ['td', 'th'], true);
  if (lineEnd && !beside.before && (beside.behind || (range.collapsed && !isInCell))) {
    pasted.append(lineEnd);
    return;
  }
  const { first, last } = takeJoiningLines(pasted, beside);
  const take = (line: typeof first) =>
    line && line !== pasted ? takeWords(line as HTMLElement, pasted) : [];
  const start = take(first);
  const end = last === first ? [] : take(last);
  if (start.length + end.length === 0) return;
  const rest: Node[] = [...pasted.childNodes];
  while (domHelper.isWhitespace(rest[0])) rest.shift();
  while (domHelper.isWhitespace(rest.at(-1))) rest.pop();

  pasted.replaceChildren();
  for (const part of [start, rest, end]) {
    const before = pasted.lastChild ?? undefined;
    if (isInLine(before) && !domHelper.isBr(before) && isInLine(part[0])) {
      pasted.append(pasted.ownerDocument.createElement('br'));
    }
    pasted.append(...part);
  }
}
